import type { Page } from '@playwright/test'
import {
  api,
  ask,
  breakNext,
  chooseIdentity,
  closeConversationGuide,
  endPayment as end,
  expect,
  giveBeans,
  newDemoPhone,
  newPhone,
  openConversation,
  recharge,
  storeSession,
  test,
} from './support'
import { neverTellOfPurchases, unfinishedPurchases, usePhone } from './phone'

const LEDGER = '/#/packageSettings/pages/goldBeans/goldBeans'

const agree = (page: Page) => page.getByRole('checkbox').click({ position: { x: 10, y: 20 } })

test('a user buys beans, is charged once however late the answer is, and finds them in the ledger', async ({ page }) => {
  const { token } = await storeSession(page, newPhone())
  await page.goto(LEDGER)
  await expect(page.getByText('暂无数据')).toBeVisible()
  await page.getByRole('button', { name: '购买', exact: true }).click()

  await page.getByRole('button', { name: '确认购买金豆' }).click()
  await expect(page.getByText('请先阅读并同意《金豆购买及使用协议》')).toBeVisible()
  await agree(page)
  await page.getByLabel('请输入购买金豆数量').fill('20001')
  await page.getByRole('button', { name: '确认购买金豆' }).click()
  await expect(page.getByText('请输入1~20000之间的数量')).toBeVisible()
  await page.getByLabel('请输入购买金豆数量').fill('１2.5')
  await page.getByRole('button', { name: '确认购买金豆' }).click()

  const pay = page.getByRole('button', { name: '立即下单' })
  await expect(page.getByText('12.5', { exact: true })).toBeVisible()
  await pay.click()
  await end(page, '支付失败')
  await expect(page.getByRole('alert').getByText('支付失败')).toBeVisible()
  await pay.click()
  await end(page, '支付成功，不通知应用')
  await expect(page.getByText('已完成支付')).toBeVisible({ timeout: 20_000 })
  expect(await api(page, token, '/pay/wallet/get')).toEqual({ balance: 1250 })

  await page.getByRole('button', { name: '返回' }).last().click()
  await expect(page.getByText('12.50')).toBeVisible()
  await page.goBack()
  await expect(page.getByText('+12.50')).toBeVisible()
  await page.getByRole('tab', { name: '消耗' }).click()
  await expect(page.getByText('暂无数据')).toBeVisible()
})

test('the ledger goes back to its first row, and shows the days that the user picks', async ({ page }) => {
  await storeSession(page, '13800006688')
  await page.goto(`${LEDGER}?tab=recharge`)
  await expect(page.getByText('+648.00')).toBeVisible()
  await page.getByRole('tab', { name: '全部' }).click()
  await expect(page.getByText('-12.00').first()).toBeVisible()
  for (let i = 0; i < 4; i++) {
    await page.mouse.move(200, 600)
    await page.mouse.wheel(0, 2000)
    await page.waitForTimeout(300)
  }
  await expect(page.getByText('注册奖励')).toBeInViewport()

  await page.getByRole('button', { name: '~' }).click()
  await page.getByText('自定义').click()
  await expect(page.getByRole('heading', { name: '选择开始日期' })).toBeVisible()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(page.getByRole('heading', { name: '选择结束日期' })).toBeVisible()
  await page.goBack()
  await expect(page.getByRole('heading', { name: '我的金豆' })).toBeVisible()
})

test('short of beans in a talk, the user recharges, and what they asked for is made', async ({ page }) => {
  const { token } = await openConversation(page)
  await ask(page, '做一份储能项目的PPT')
  await page.getByRole('button', { name: '支付并生成' }).click()
  await expect(page.getByText('还差 10.00 金豆')).toBeVisible()
  await recharge(page)
  await page.getByRole('button', { name: '立即生成' }).click()
  await expect(page.getByText('您可以离开此页面，完成后会有系统通知')).toBeVisible()
  await expect(page.getByRole('button', { name: '支付并生成' })).toBeHidden()
  expect(await api(page, token, '/pay/wallet/get')).toEqual({ balance: 2300 })
  await expect(page.getByRole('button', { name: '查看详情' })).toBeVisible({ timeout: 20_000 })
})

test('an answer that costs beans comes once they are paid, in place of its price', async ({ page }) => {
  const { token } = await openConversation(page)
  await ask(page, '设计一张海报')
  const pay = page.getByRole('button', { name: '确认支付' })
  await pay.click()
  await expect(page.getByText('还差 2.00 金豆')).toBeVisible()
  await page.getByRole('button', { name: '关闭' }).click()
  await page.getByRole('button', { name: '狠心离开' }).click()
  await giveBeans(page, token, 5)
  await pay.click()
  await expect(page.getByText('海报已经画好')).toBeVisible()
  await expect(pay).toBeHidden()
  await expect(page.getByText('设计一张海报')).toHaveCount(1)
  expect(await api(page, token, '/pay/wallet/get')).toEqual({ balance: 300 })
})

test('short of beans for an answer, the user recharges, and gets that answer', async ({ page }) => {
  await openConversation(page)
  await ask(page, '设计一张海报')
  const pay = page.getByRole('button', { name: '确认支付' })
  await pay.click()
  await recharge(page)
  await page.getByRole('button', { name: '立即生成' }).click()
  await expect(page.getByText('海报已经画好')).toBeVisible()
  await expect(pay).toBeHidden()
})

test('an answer whose price was lost on its way is not paid for unseen', async ({ page }) => {
  await page.routeWebSocket(/\/common\//, phone => {
    const server = phone.connectToServer()
    server.onMessage(frame => /"type":14\b/.test(String(frame)) || phone.send(frame))
  })
  const { token } = await openConversation(page)
  await giveBeans(page, token, 5)
  await page.clock.install()
  await ask(page, '设计一张海报')
  await expect(page.getByText('正在思考中')).toBeVisible()
  await page.clock.fastForward(115_000)
  const pay = page.getByRole('button', { name: '确认支付' })
  await expect(pay).toBeVisible()
  await expect(page.getByRole('button', { name: '重试' })).toHaveCount(0)
  expect(await api(page, token, '/pay/wallet/get')).toEqual({ balance: 500 })
  await pay.click()
  await expect(page.getByText('海报已经画好')).toBeVisible()
  expect(await api(page, token, '/pay/wallet/get')).toEqual({ balance: 300 })
})

test('an answer is paid for while the one before it is being written, or once that is over: both stay', async ({ page }) => {
  const { token } = await openConversation(page)
  await giveBeans(page, token, 5)
  const answers = page.getByRole('main').getByRole('article')
  const pay = page.getByRole('button', { name: '确认支付' })
  const first = new RegExp('^(先说完这一句。){90}')
  const askBoth = async () => {
    await ask(page, `复述：${'先说完这一句。'.repeat(90)}`)
    await expect(answers.last()).toContainText('先说完这一句。先说')
    await ask(page, '设计一张海报')
    await expect(pay).toBeVisible()
  }
  await askBoth()
  await pay.click()
  await expect(answers).toHaveText([/复述/, first, '设计一张海报', /^海报已经画好/, /AI/], { timeout: 20_000 })
  expect(await api(page, token, '/pay/wallet/get')).toEqual({ balance: 300 })

  await page.getByRole('button', { name: '新建会话' }).click()
  await page.getByRole('button', { name: '确认' }).click()
  await askBoth()
  await expect(answers.nth(1)).toHaveText(first, { timeout: 20_000 })
  await pay.click()
  await expect(page.getByText('海报已经画好')).toBeVisible()
  expect(await api(page, token, '/pay/wallet/get')).toEqual({ balance: 100 })
  await page.reload()
  await closeConversationGuide(page)
  await page.getByRole('button', { name: '历史对话' }).click()
  await page.getByRole('button', { name: /^复述/ }).first().click()
  await expect(answers.nth(1)).toHaveText(first)
  await expect(page.getByText('海报已经画好')).toBeVisible()
})

test('a page that sells nothing tells what an answer costs, and takes the question to the one that does', async ({ page }) => {
  const { token } = await storeSession(page, newPhone())
  await giveBeans(page, token, 5)
  await page.goto('/#/packagePublish/publish/researchDebate')
  // Whoever asks once more has not agreed to it either. The question stands where it was asked last.
  for (let times = 0; times < 2; times++) {
    await page.getByLabel('请输入您想要咨询的问题').first().fill('设计一张海报')
    await page.getByRole('button', { name: '发送' }).click()
    await expect(page.getByText('这个回答需要 2.00 金豆')).toHaveCount(1)
  }
  await page.getByRole('button', { name: '去提问' }).click()
  await closeConversationGuide(page)
  await page.getByRole('button', { name: '确认支付' }).click()
  await expect(page.getByText('海报已经画好')).toBeVisible()
  expect(await api(page, token, '/pay/wallet/get')).toEqual({ balance: 300 })
})

test('the app is closed over a recharge: what waits for the beans is found in the history', async ({ page }) => {
  await openConversation(page)
  await ask(page, '做一份PPT')
  await page.getByRole('button', { name: '支付并生成' }).click()
  await recharge(page, '支付成功，不通知应用')
  await page.reload()
  await page.goto('/#/packageQuorvaneai/pages/longConversation/longConversation')
  await closeConversationGuide(page)
  const reopen = async () => {
    await page.getByRole('button', { name: '历史对话' }).click()
    await page.getByText('做一份PPT').first().click()
  }
  await reopen()
  await page.getByRole('button', { name: '立即生成' }).click()
  await expect(page.getByText('您可以离开此页面，完成后会有系统通知')).toBeVisible()
  await page.reload()
  await closeConversationGuide(page)
  await reopen()
  await expect(page.getByText('储能项目介绍').first()).toBeVisible()
  await expect(page.getByRole('button', { name: '支付并生成' })).toBeHidden()
})

test('what is paid for is not sold again before it is there, though the app was closed', async ({ page }) => {
  const { token } = await openConversation(page)
  await giveBeans(page, token, 50)
  await ask(page, '做一份PPT')
  await page.getByRole('button', { name: '支付并生成' }).click()
  await breakNext(page, { path: 'generateFile', body: { code: 200, msg: '已提交，排队中…' } })
  await page.getByRole('button', { name: /^确认支付/ }).click()
  await expect(page.getByText('已提交，排队中…')).toBeVisible()
  await page.reload()
  await closeConversationGuide(page)
  await page.getByRole('button', { name: '历史对话' }).click()
  await page.getByText('做一份PPT').first().click()
  await page.getByRole('button', { name: '支付并生成' }).click()
  await expect(page.getByRole('dialog', { name: '上次的支付已成功' })).toBeVisible()
  await page.getByRole('button', { name: '取消' }).click()
  await expect(page.getByRole('button', { name: /^确认支付/ })).toBeHidden()
})

test('whoever has extra quota agrees to spend it, once for the whole cycle', async ({ page }) => {
  const { token, accountId } = await openConversation(page)
  await giveBeans(page, token, 10)
  await api(page, token, '/client/login/exchangeToken', { num: 1000 })
  await ask(page, '写一份市场简报')
  const agree = page.getByRole('button', { name: '使用补充用量' })
  await breakNext(page, { path: 'ackTokenExtraConsent', accountId, body: { code: 500, msg: '服务繁忙，请稍后' } })
  await agree.click()
  await expect(page.getByText('服务繁忙，请稍后')).toBeVisible()
  await agree.click()
  await expect(page.getByRole('heading', { name: '本周市场简报' })).toBeVisible()
  await expect(page.getByText('TOKEN已耗尽')).toBeHidden()
  await ask(page, '再写一份市场简报')
  await expect(page.getByRole('heading', { name: '本周市场简报' })).toHaveCount(2)
})

test('out of quota, the user turns beans into more, and the question is answered', async ({ page }) => {
  const { token } = await openConversation(page)
  await ask(page, '写一份行业白皮书')
  await page.getByRole('button', { name: '立即充值' }).click()
  await expect(page.getByLabel('请输入金豆数量')).toHaveValue('20')
  const pay = async () => {
    await page.getByRole('button', { name: '立刻支付' }).click()
    await page.getByRole('button', { name: '确定' }).click()
  }
  await pay()
  await recharge(page)
  await page.getByRole('button', { name: '返回' }).last().click()
  await breakNext(page, { path: 'exchangeToken', body: { code: 500, msg: '兑换繁忙，请稍后' } })
  await pay()
  await expect(page.getByText('兑换繁忙，请稍后')).toBeVisible()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(page.getByText('充值成功')).toBeVisible()
  expect(await api(page, token, '/pay/wallet/get')).toEqual({ balance: 1300 })
  await page.goBack()
  await page.getByRole('button', { name: '继续生成' }).click()
  await expect(page.getByRole('heading', { name: '工商业储能白皮书' })).toBeVisible()
  await expect(page.getByText('写一份行业白皮书')).toHaveCount(1)
})

test('nobody pays again before they have seen whether their beans are gone', async ({ page }) => {
  const { token } = await storeSession(page, newPhone())
  await giveBeans(page, token, 50)
  await page.goto('/#/packageQuorvaneai/pages/rechargeQuota/rechargeQuota')
  await page.route('**/exchangeToken', async route => {
    await route.fetch()
    await breakNext(page, { path: 'wallet/get', status: 502, times: 5 })
    await route.abort()
  })
  await page.getByRole('button', { name: '立刻支付' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await expect(page.getByText('请先查看金豆余额')).toBeVisible()
  await page.getByRole('button', { name: '立刻支付' }).click()
  await expect(page.getByRole('dialog', { name: '确认支付' })).toContainText('49.00 金豆')
  await page.getByRole('button', { name: '确定' }).click()
  await expect(page.getByRole('dialog', { name: '上次的结果没有收到' })).toContainText('当时余额 50.00，现在 49.00')
  await page.getByRole('button', { name: '取消' }).click()
  expect(await api(page, token, '/pay/wallet/get')).toEqual({ balance: 4900 })
})

test('a person becomes a member with WeChat, and hears what it brings', async ({ page }) => {
  const { accountId } = await storeSession(page, newPhone())
  await page.goto('/#/packageSettings/pages/membershipUpgrade/membershipUpgrade?level=2&tab=personal')
  const buy = page.getByRole('button', { name: '立刻开通' })
  await buy.click()
  await expect(page.getByText('请先阅读并同意会员服务协议')).toBeVisible()
  await agree(page)
  await buy.click()
  await page.getByRole('button', { name: '立即下单' }).click()
  // The server does not open it at once: nobody is welcomed before.
  await breakNext(page, { path: 'member/open/wechat', status: 500, times: 2 })
  await end(page, '支付成功')
  await expect(page.getByText('已支付，会员正在开通').first()).toBeVisible()

  const welcome = page.getByRole('dialog').filter({ hasText: '成功升级会员' })
  await expect(welcome).toContainText('新锐会员')
  await expect(welcome).toContainText('提升 1.5 倍')
  await welcome.getByRole('button', { name: '开始体验' }).click()
  await page.getByRole('columnheader', { name: '达人会员' }).click()
  await page.getByRole('button', { name: '不可开通更低等级' }).click()
  await expect(page.getByText('不可开通低于当前的会员等级')).toBeVisible()

  // What the user holds is asked for again before a lower level could be sold to them.
  await breakNext(page, { path: 'identity/list', accountId, status: 500, times: 2 })
  await page.reload()
  await agree(page)
  await page.getByRole('columnheader', { name: '达人会员' }).click()
  await expect(async () => {
    await page.getByRole('button', { name: /开通/ }).click()
    await expect(page.getByText('不可开通低于当前的会员等级')).toBeVisible({ timeout: 1000 })
  }).toPass()
})

test('whoever leaves the cashier before it hears of the payment has what they bought, and is not sold it again', async ({
  page,
  browser,
}) => {
  const phone = newPhone()
  const other = await (await browser.newContext()).newPage()
  for (const one of [other, page]) {
    await storeSession(one, phone)
    await one.goto('/#/packageSettings/pages/membershipUpgrade/membershipUpgrade?level=2&tab=personal')
    await agree(one)
  }
  // The consent is the same for all.
  for (const name of ['高净值圈层', '个人会员']) await page.getByRole('tab', { name }).click()
  const buy = page.getByRole('button', { name: '立刻开通' })
  await buy.click()
  await page.getByRole('button', { name: '立即下单' }).click()
  await end(page, '支付成功，不通知应用')
  await expect(page.getByText('支付成功，不通知应用')).toBeHidden()
  await page.goBack()
  await expect(page.getByText(/\d 过期/)).toBeVisible()
  await buy.click()
  await expect(page.getByText('您刚才的订单已支付成功，无需再次支付')).toBeVisible()
  await other.getByRole('button', { name: '立刻开通' }).click()
  await expect(other.getByText('您已开通“达人会员”')).toBeVisible()
  await other.getByRole('button', { name: '取消' }).click()

  // One phone renews it, and so would the other, which may be at the cashier already.
  await expect(page.getByText('无需再次支付')).toBeHidden()
  for (const name of ['立刻开通', '立即下单']) {
    // Until the last payment has brought its membership, nothing more is sold.
    await expect(async () => {
      await buy.click()
      await page.getByRole('button', { name: '立即下单' }).click({ timeout: 2000 })
    }).toPass()
    await end(page, '支付成功')
    await page.getByRole('button', { name: '开始体验' }).click()
    await other.getByRole('button', { name }).click()
    await expect(other.getByText('您已开通“达人会员”')).toBeVisible()
    await other.getByRole('button', { name: '继续购买' }).click()
    await expect(other.getByText('您已开通“达人会员”')).toBeHidden()
  }
})

test('a company transfers the money for its membership, or pays with WeChat after all', async ({ page, context }) => {
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  await storeSession(page, newPhone())
  await page.addInitScript(() => localStorage.setItem('currentIdentity', JSON.stringify({ identityType: 'COMPANY' })))
  await page.goto('/#/packageSettings/pages/membershipUpgrade/membershipUpgrade')
  await agree(page)
  await page.getByRole('button', { name: '立刻开通' }).click()
  await expect(page.getByText('¥ 1988')).toBeVisible()
  await page.getByRole('button', { name: '复制' }).last().click()
  await expect(page.getByText('汇款账号已复制')).toBeVisible()
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe('571900123410188')
  await page.getByRole('button', { name: '微信支付' }).click()
  await expect(page.getByRole('button', { name: '立即下单' })).toBeVisible()
})

test('a person or a company has what was paid for it, though another one has come into use', async ({ page }) => {
  const { token } = await storeSession(page, newDemoPhone())
  const [person, north, joint] = await api(page, token, '/client/account/identity/list')
  const use = (identity: typeof north) => chooseIdentity(page, token, identity)
  await page.goto('/#/packageSettings/pages/membershipUpgrade/membershipUpgrade?tab=personal')
  await agree(page)
  await use(north)
  await page.getByRole('button', { name: '立刻开通' }).click()
  await expect(page.getByText(`您正在为“${person.mainTitle}”操作`)).toBeVisible()
  await page.getByRole('button', { name: '取消' }).click()

  const memberships = async () =>
    (await api(page, token, '/client/account/identity/list')).map(({ memberName }: typeof north) => !!memberName)
  await use(north)
  await page.goto('/#/pages/my/my')
  await expect(page.getByText('编辑企业资料')).toBeVisible()

  // Another phone chooses.
  await use(joint)
  await page.getByRole('button', { name: '全部权益', exact: true }).click()
  await expect(page.getByRole('banner').getByText('北程科技（杭州）有限公司')).toBeVisible()
  await agree(page)
  await page.getByRole('button', { name: '立刻开通' }).click()
  await page.getByRole('button', { name: '微信支付' }).click()
  await expect(page.getByText('您正在为“北程科技（杭州）有限公司”操作')).toBeVisible()
  await page.getByRole('button', { name: '切换并继续' }).click()
  await expect(page.getByRole('main').getByText('北程科技（杭州）有限公司')).toBeVisible()
  await page.getByRole('button', { name: '立即下单' }).click()
  await use(joint)
  await end(page, '支付成功')
  await expect(page.getByText('的会员将在切换回该身份后开通').first()).toBeVisible()
  expect(await memberships()).toEqual([true, false, false])
  await use(north)
  await page.reload()
  await expect.poll(memberships).toEqual([true, true, false])
})

test.describe('on an iPhone', () => {
  test.use({ userAgent: 'Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X) AppleWebKit/605.1.15 Mobile/15E148' })

  test('memberships are paid through Apple, and by bank transfer where Apple does not sell them', async ({ page }) => {
    await storeSession(page, newPhone())
    await page.goto('/#/packageSettings/pages/membershipUpgrade/membershipUpgrade?tab=hnw&level=2')
    await agree(page)
    const join = page.getByRole('button', { name: '申请加入' })
    await join.click()
    await expect(page.getByRole('heading', { name: '对公转账' })).toBeVisible()
    await page.goBack()
    await page.getByRole('button', { name: '领航', exact: true }).click()
    await join.click()
    await expect(page.getByText('Apple Pay')).toBeVisible()
  })

  test('what Apple has taken the money for is paid with nothing else', async ({ page }) => {
    await usePhone(page)
    const { accountId } = await storeSession(page, newPhone())
    await page.goto('/#/packageSettings/pages/membershipUpgrade/membershipUpgrade?level=2')
    await agree(page)
    await page.getByRole('button', { name: '立刻开通' }).click()
    await page.getByText('Apple Pay').click()
    await breakNext(page, { path: '/client/pay/apple/verify', accountId, status: 502, body: {} })
    const pay = page.getByRole('button', { name: '立即下单' })
    await pay.click()
    await expect(page.getByText('校验失败，请重试')).toBeVisible()
    await page.getByText('微信支付').click()
    await pay.click()
    await expect(page.getByRole('dialog').filter({ hasText: '成功升级会员' })).toBeVisible()
    expect(await unfinishedPurchases(page)).toEqual([])
  })

  for (const isHeard of [true, false]) {
    const trouble = isHeard ? 'whose check fails is checked again' : 'that the app never heard of is found again'
    test(`a purchase ${trouble} at the next start`, async ({ page }) => {
      // Packages are sold in the phone apps alone.
      await usePhone(page, isHeard ? undefined : neverTellOfPurchases)
      const { token, accountId } = await storeSession(page, newPhone())
      await page.goto('/#/packageSettings/pages/goldBeans/buyGoldBeans')
      const tier = page.getByRole('button', { name: '68.00 金豆' })
      await tier.click()
      await page.getByRole('button', { name: '金豆购买及使用协议' }).click()
      await page.goBack()
      await expect(tier).toHaveAttribute('aria-pressed', 'true')
      await agree(page)
      await page.getByRole('button', { name: '确认购买金豆' }).click()
      await page.getByText('Apple Pay').click()
      if (isHeard) await breakNext(page, { path: '/client/pay/apple/verify', accountId, status: 502, body: {} })
      await page.getByRole('button', { name: '立即下单' }).click()
      await expect.poll(() => unfinishedPurchases(page)).toHaveLength(1)
      if (isHeard) await expect(page.getByText('校验失败，请重试')).toBeVisible()
      expect(await api(page, token, '/pay/wallet/get')).toEqual({ balance: 0 })

      await page.goto('/#/packageSettings/pages/goldBeans/goldBeans')
      await page.reload()
      await expect(page.getByText('支付成功，请等待到账')).toBeVisible()
      expect(await api(page, token, '/pay/wallet/get')).toEqual({ balance: 7600 })
      expect(await unfinishedPurchases(page)).toEqual([])
    })
  }
})
