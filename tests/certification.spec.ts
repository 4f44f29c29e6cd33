import { breakNext, expect, newPhone, storeSession, test } from './support'

const RESULT = '/#/packageQuorvaneai/pages/certResult/certResult'

test('an entrepreneur buys their membership and hands in their papers', async ({ page }) => {
  const { accountId } = await storeSession(page, newPhone())
  await page.goto('/#/packageSettings/pages/membershipUpgrade/membershipUpgrade?tab=entrepreneur')
  await page.getByRole('checkbox').click({ position: { x: 10, y: 20 } })
  await page.getByRole('button', { name: '立刻开通' }).click()
  await breakNext(page, { path: 'member/apply/detail', accountId, status: 500 })
  await page.getByRole('button', { name: '立即下单' }).click()
  await page.getByRole('dialog').getByText('支付成功', { exact: true }).click()

  // Whoever may have an application already does not begin a second one.
  await page.getByRole('button', { name: '重试' }).click()
  const send = page.getByRole('button', { name: '提交认证' })
  await expect(send).toBeVisible()

  // Whoever leaves before that finds the way back, and is not sold the same again.
  await page.goBack()
  await expect(send).toBeHidden()
  await page.getByText('已付费？去填写认证材料').click()
  await expect(send).toBeVisible()
  await page.goBack()
  await expect(send).toBeHidden()
  await page.getByRole('button', { name: '立刻开通' }).click()
  await expect(page.getByText('您已付费，请先填写认证材料')).toBeVisible()
  await send.click()
  await expect(page.getByText('请输入企业名称').last()).toBeVisible()
  await page.getByLabel('企业名称').fill('宁波驳回贸易有限公司')
  await page.getByLabel('职务').fill('总经理')
  for (const picture of ['profiles', 'cups']) {
    const chooser = page.waitForEvent('filechooser')
    await page.getByRole('button', { name: '点击上传' }).first().click()
    await (await chooser).setFiles(`public/static/items/${picture}.webp`)
    await expect(page.getByText(/正在上传/)).toBeHidden()
  }
  await expect(page.getByRole('button', { name: /^移除/ })).toHaveCount(2)
  // The answer is lost.
  await page.route('**/member/apply/submit', route => route.fetch().then(() => route.abort()), { times: 1 })
  await send.click()
  await expect(page.getByText('认证已提交审核')).toBeVisible()
  await expect(page).toHaveURL(/pages\/home\/home/)

  await page.goto('/#/packageSettings/pages/membershipUpgrade/membershipUpgrade?tab=entrepreneur')
  await page.getByRole('button', { name: '立刻开通' }).click()
  await expect(page.getByText('您的「企业家」认证正在审核中')).toBeVisible()
  await page.goBack()

  // A year that is over can be followed by another.
  await page.evaluate(() => localStorage.removeItem('kept:paymentClaims'))
  const data = { applyId: 1, hasActiveMember: false, verifyStatus: '已通过' }
  await page.route('**/member/apply/detail', route => route.fulfill({ json: { code: 0, data } }))
  await page.reload()
  await expect(page.getByText('已付费？去填写认证材料')).toBeVisible()
  await page.getByRole('checkbox').click({ position: { x: 10, y: 20 } })
  await page.getByRole('button', { name: '立刻开通' }).click()
  // Another phone may have paid for it already.
  await page.getByText('继续购买').click()
  await expect(page.getByRole('button', { name: '立即下单' })).toBeVisible()

  // Whoever has passed is not to take the button for the last step.
  data.hasActiveMember = true
  await page.goBack()
  await expect(page.getByText('认证通过')).toBeVisible()
  await page.getByRole('button', { name: '立刻开通' }).click()
  await expect(page.getByText('您已是企业家会员')).toBeVisible()
})

test('a certification that cannot be read is not called under review, and whoever cannot send again goes back', async ({
  page,
}) => {
  const { accountId } = await storeSession(page, newPhone())
  await page.goto(RESULT)
  await expect(page.getByText('没有找到您的认证申请')).toBeVisible()
  await breakNext(page, { path: 'member/apply/detail', accountId, status: 500 })
  await page.reload()
  await expect(page.getByText('内容加载失败')).toBeVisible()
  await breakNext(page, {
    path: 'member/apply/detail',
    accountId,
    body: { code: 0, data: { applyId: 1, verifyStatus: '已驳回', rejectReason: '照片模糊', canEdit: false } },
  })
  await page.getByRole('button', { name: '重试' }).click()
  await expect(page.getByText('照片模糊')).toBeVisible()
  await page.getByRole('button', { name: '我知道了' }).click()
  await expect(page).toHaveURL(/pages\/home\/home/)
  await breakNext(page, {
    path: 'member/apply/detail',
    accountId,
    body: { code: 0, data: { applyId: 1, verifyStatus: '已驳回' } },
  })
  await page.goto(RESULT)
  await page.getByRole('button', { name: '重新提交' }).click()
  await expect(page.getByRole('button', { name: '提交认证' })).toBeVisible()
})

test('companies are found by what stands in the field, however late an older answer is', async ({ page }) => {
  const { accountId } = await storeSession(page, newPhone())
  await page.goto('/#/packageSettings/pages/entrepreneurGrant/selectGrantEnterprise')
  await expect(page.getByText('待赠送：企业会员 x 1')).toBeVisible()
  const field = page.getByPlaceholder('输入企业名称搜索')
  await breakNext(page, { path: 'grant/search', accountId, delay: 2000 })
  await field.fill('苏州')
  await page.waitForRequest(/grant\/search/)
  await field.fill('广州')
  await page.getByRole('radio', { name: '广州速联' }).click()
  await page.waitForTimeout(2000)
  await expect(page.getByRole('radio')).toHaveCount(1)
  await field.fill('')
  await expect(page.getByRole('radio')).toHaveCount(0)
  await page.getByRole('button', { name: '确认赠送给「广州速联供应链管理有限公司」' }).click()
  await expect(page.getByText('开通企业家会员后才能赠送')).toBeVisible()
})
