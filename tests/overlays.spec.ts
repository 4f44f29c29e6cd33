/*
 * Browser tests of what the app lays over its pages: notices of tasks and messages, credit
 * prompts, the way into publishing, the new user's tour and the keyboard focus. A test first gets
 * a session or an open conversation, since the token, phone or account id from it goes into the
 * later requests and storage keys. Server state is then set by posting straight to `/sandbox`, and
 * client state through `localStorage`, before the page shows the result. Init scripts run again on
 * each document load, while `go` changes the hash alone and keeps the running app, so whether a
 * step reloads or merely navigates matters.
 */
import type { Page } from '@playwright/test'
import {
  agree,
  ask,
  closeConversationGuide,
  comeBack,
  expect,
  newPhone,
  openConversation,
  SMS_CODE,
  storeSession,
  test,
} from './support'

const notices = (page: Page) => page.getByRole('status')
/**
 * A string name matches any dialog whose accessible name contains it, regardless of case.
 */
const dialog = (page: Page, name: string) => page.getByRole('dialog', { name })

/** Does as if the user followed a link inside the app. */
const go = (page: Page, route: string) => page.evaluate(address => (location.hash = address), `/${route}`)

test('background tasks announce their end; a finished one leads to its record, a failed one starts again', async ({ page }) => {
  const { token, phone } = await openConversation(page)
  await ask(page, '复述：好的。')
  await expect(page.getByText('内容由AI生成，仅供参考')).toBeVisible()
  // The entry is stored as JSON, so it has to be parsed before it can serve as the id in the
  // requests below.
  const memoryId = await page.evaluate(() => JSON.parse(localStorage.getItem('currentMemoryId')!) as string)
  await go(page, 'packageSettings/pages/invite/invite')

  for (const name of ['融资计划书', '长三角先进材料产业创新联合体年度路演材料（失败）']) {
    const request = { headers: { satoken: token }, data: { memoryId, type: 73, name } }
    const answer = await page.request.post('/sandbox/ai/longconversation/generateFile', request)
    expect(await answer.json()).toMatchObject({ code: 200 })
  }
  // The tasks end in their own time on the server, hence a limit of its own for this wait.
  await expect(notices(page)).toContainText('已失败', { timeout: 15_000 })

  await notices(page).getByText('任务1').click()
  // A regular expression is matched against the text as it stands, so `\s*` allows for whatever
  // white space lies between name and state.
  await expect(notices(page)).toContainText(/融资计划书\s*已完成/)
  await notices(page).getByRole('button', { name: '详情' }).click()
  await expect(page).toHaveURL(/executeRecordDetail\?taskId=\d+&name=/)
  await page.goBack()
  await expect(page).toHaveURL(/invite\/invite/)
  await expect(notices(page)).toBeHidden()

  // The other notice comes back with the next one.
  const news = { phone, memoryId: '99', type: 15, data: { id: 'later', name: '行业月报', status: 1 } }
  // The phone says whom the news is for. The page is not reloaded, so the running app has to pick
  // it up by itself.
  await page.request.post('/sandbox/control/agent/push', { data: news })
  await expect(notices(page)).toContainText(/行业月报\s*已完成/)
  // The tab numbers are places, not fixed names: 任务1 was the finished 融资计划书 before, and with that
  // one gone it is the failed task.
  await notices(page).getByText('任务1').click()
  await notices(page).getByRole('button', { name: '重新生成' }).click()
  await expect(page.getByText('已重新开始生成')).toBeVisible()
  await expect(page).toHaveURL(/longConversation\?executeTaskId=\d+/)
})

test('a message leads to its chat, also in a group; closing the panel forgets every notice', async ({ page }) => {
  const { accountId } = await storeSession(page, newPhone())
  // Without a `conversationID`, `JSON.stringify` drops the key. The chat then has to be found from
  // the sender: `zhou` gives `C2Czhou`.
  const message = (id: string, from: string, conversationID?: string) => ({
    id: `msg_${id}`,
    type: 'chat',
    name: `周明远：${id}`,
    status: 0,
    messageData: { from, nick: '周明远', conversationID },
  })
  const stored = [message('群里见', 'zhou', 'GROUPhz01'), message('报价已发', 'zhou'), message('再见', 'zhou')]
  // Written before the app's own scripts run, and again on each load, so a reload brings back all
  // three notices, whatever was opened in between.
  await page.addInitScript(([key, list]) => localStorage.setItem(key, list), [
    `agent_global_notice_tasks_v2_${accountId}`,
    JSON.stringify(stored),
  ] as const)
  // `tab` counts from zero and the newest stands first: tab 2 is the first entry stored, the group
  // message. When just the hash differs, `goto` loads no new document, which is why a reload comes
  // before the next call.
  const openNotice = async (tab: number) => {
    await page.goto('/#/packageSettings/pages/invite/invite')
    await notices(page).getByText('新消息').nth(tab).click()
    await notices(page).getByRole('button', { name: '查看' }).click()
  }
  await openNotice(2)
  await expect(page).toHaveURL(/chatDetail\?conversationID=GROUPhz01&conversationType=GROUP&userID=hz01&/)
  await page.reload()
  await openNotice(1)
  await expect(page).toHaveURL(/chatDetail\?conversationID=C2Czhou&conversationType=C2C&userID=zhou&/)
  // The route and its query live in the hash, so `location.search` would not hold them.
  const contact = await page.evaluate(() => new URLSearchParams(location.hash.split('?')[1]).get('contactData'))
  expect(JSON.parse(contact!)).toMatchObject({ userID: 'zhou', isStranger: true, relationType: 3 })

  await page.reload()
  await notices(page).getByRole('button', { name: '关闭' }).click()
  await expect(notices(page)).toBeHidden()
  // Null means that the entry itself is gone; an empty list left behind would fail here. No load
  // may come before this check, as the init script would fill the entry again.
  expect(await page.evaluate(key => localStorage.getItem(key), `agent_global_notice_tasks_v2_${accountId}`)).toBeNull()
})

/** Companies whose credit files the user keeps: 0, one whose verification was begun; 1, one that was just certified. */
const giveCompanies = (page: Page, phone: string) =>
  page.request.post('/sandbox/control/credit', {
    data: {
      phone,
      companies: [
        { esId: '71', companyName: '恒锐铝业', isFirstFillCreditInfo: 0 },
        { esId: '72', companyName: '北程科技', isFirstFillCreditInfo: 1 },
      ],
    },
  })

test('after the sign-in the user is asked to complete a credit file', async ({ page }) => {
  const phone = newPhone()
  await page.request.post('/sandbox/client/account/auth/login', { data: { phone, code: SMS_CODE } })
  await giveCompanies(page, phone)
  await page.addInitScript(() => {
    // The inner quotes belong to the value, which is a JSON string.
    localStorage.setItem('onboardingState', '"COMPLETED"')
    // Whoever is still to be shown around is asked later.
    localStorage.setItem('quorvaneNewUserGuideInstallLoggedIn_v1', 'true')
  })
  await page.goto('/')
  await agree(page)
  await page.getByLabel('手机号').fill(phone)
  await page.getByText('获取验证码').click()
  await expect(page.getByText('验证码已发送')).toBeVisible()
  await page.getByLabel('验证码', { exact: true }).fill(SMS_CODE)
  await page.getByRole('button', { name: '验证码登录' }).click()

  // One thing after the other.
  const picker = dialog(page, '选择企业')
  // `toBeHidden` passes at once when nothing has come up yet. The pause gives a picker that comes
  // too early the time to show.
  await page.waitForTimeout(2000)
  await expect(picker).toBeHidden()
  await closeConversationGuide(page)
  // Confirms without choosing, so the preset company counts.
  await picker.getByRole('button', { name: '确认' }).click()
  await dialog(page, '征信核验').getByRole('button', { name: '暂不认证' }).click()
  await expect(dialog(page, '征信核验')).toBeHidden()

  await page.reload()
  await closeConversationGuide(page)
  await picker.getByText('北程科技').click()
  await picker.getByRole('button', { name: '确认' }).click()
  await expect(page.getByText('恭喜您成为北程科技的企业管理员')).toBeVisible()
  await page.getByRole('button', { name: '立即补充征信信息' }).click()
  await expect(page).toHaveURL(/creditInfoFill\?esid=72&companyName=/)
})

test('no credit prompt comes up while the user registers or answers for a company already', async ({ page }) => {
  const { phone } = await openConversation(page)
  await giveCompanies(page, phone)

  /** Asks for a search and lets the app come back to the front, which begins it. */
  async function search() {
    // The wait is set up before the search begins, or a quick answer could be missed.
    const found = page.waitForResponse(/operator-esids/)
    await page.evaluate(() => localStorage.setItem('needCheckCreditVerifyPrompt', 'true'))
    await comeBack(page)
    await found
    // The answer alone shows nothing yet; a prompt that follows from it needs a moment to appear.
    await page.waitForTimeout(1000)
  }

  for (const route of [
    'packageAuth/register/register',
    'packageAuth/registerForm/registerForm',
    'packageQuorvaneai/pages/completeEnterpriseInfo/completeEnterpriseInfo',
  ]) {
    await go(page, route)
    await search()
  }
  await go(page, 'packageSettings/pages/invite/invite')
  await expect(dialog(page, '选择企业')).toBeHidden()
  // The same search on an ordinary page does bring the picker, which shows that the silence before
  // came from the routes and not from a search without result.
  await search()
  await expect(dialog(page, '选择企业')).toBeVisible()
})

test('publishing waits for a verified name, and then goes on', async ({ page }) => {
  const { token } = await openConversation(page)
  await page.getByRole('button', { name: '发布' }).click()
  const freePost = page.getByRole('button', { name: '随心发' })
  await freePost.click()
  await expect(page.getByText('实名认证后即可发布随心发内容')).toBeVisible()
  // A double click must open the page just once: a single `goBack` further down has to land where
  // 随心发 can be pressed.
  await page.getByRole('button', { name: '去实名认证' }).dblclick()
  await expect(page).toHaveURL(/RealNameAuth\?from=publish/)
  // Whoever is verified as it opens is led back by the page itself.
  await page.getByPlaceholder('请输入真实姓名').waitFor()
  // The name is verified behind the page's back, so the app has to learn of it when 随心发 is pressed
  // again.
  await page.request.post('/sandbox/client/mine/profile/realname/auth/submit', {
    headers: { satoken: token },
    data: { realName: '苏晚晴', idNumber: '330106199003071427' },
  })
  await page.goBack()
  await freePost.click()
  await expect(page).toHaveURL(/freeRelease\/freeRelease/)
})

test.describe('the tour of a new user', () => {
  const card = (page: Page, title: string) => dialog(page, title)
  const next = (page: Page) => page.getByRole('button', { name: '下一步' })
  const isCompleted = (page: Page) => page.evaluate(() => localStorage.getItem('quorvaneNewUserGuideCompleted_v1') === 'true')

  test.beforeEach(async ({ page }) => {
    await page.addInitScript(() => {
      // This runs on each load, but may set the stage only once. Without the mark, a reload would
      // put back `"benefactor"` over the `"conversation"` that a test below has written.
      if (localStorage.getItem('toured')) return
      localStorage.setItem('toured', 'true')
      localStorage.setItem('quorvaneNewUserGuideActive_v1', 'true')
      localStorage.setItem('quorvaneNewUserGuideStage_v1', '"benefactor"')
    })
    await openConversation(page)
    await go(page, 'pages/benefactor/benefactor')
  })

  test('leads from tab to tab, points at what moves, and lets nothing else be touched', async ({ page }) => {
    const circle = card(page, '点击【圈层】即可发现好友')
    await expect(circle).toBeVisible()
    const title = circle.getByRole('heading')
    const place = (await title.boundingBox())!
    await page.locator('.tab-item--benefactor-guide-target').evaluate(entry => (entry.style.translate = '0 -200px'))
    // The card follows its target with some delay, so position and comparison are repeated
    // together. With the title at 600, a move of 200 should bring it near 400, and anything below
    // 450 passes.
    await expect(async () => expect((await title.boundingBox())!.y).toBeLessThan(place.y - 150)).toPass()

    const { width, height } = page.viewportSize()!
    // A tap at bare coordinates hits whatever lies on top there, whereas a click on a locator
    // would wait until its element is uncovered.
    await page.touchscreen.tap(width - 30, height - 30)
    await expect(page).toHaveURL(/benefactor$/)

    await next(page).click()
    await next(page).click()
    await expect(card(page, '点击【工作】开始你的Automation')).toBeVisible()
    await next(page).click()
    await expect(card(page, '点击【我的】开通会员')).toBeVisible()
    await expect(page).toHaveURL(/pages\/my\/my$/)
    await next(page).click()
    await page.getByRole('button', { name: '知道了' }).click()
    await expect(page.getByRole('dialog')).toBeHidden()
    // Read once without retry, so the closed dialog has to be awaited first.
    expect(await isCompleted(page)).toBe(true)
  })

  test('begins in the conversation and shows what the first tab can do', async ({ page }) => {
    await page.evaluate(() => localStorage.setItem('quorvaneNewUserGuideStage_v1', '"conversation"'))
    // The stage was changed under a running app; the reload makes it start from the new value.
    await page.reload()
    await go(page, 'packageQuorvaneai/pages/longConversation/longConversation')
    for (let step = 0; step < 3; step++) await next(page).click()
    await expect(page).toHaveURL(/pages\/home\/home$/)
    await expect(card(page, '这里浏览你需要的商机')).toBeVisible()
    await next(page).click()
    await expect(card(page, '点击【+】发布你的商机')).toBeVisible()
  })

  test('ends for good when it is skipped', async ({ page }) => {
    await page.getByRole('button', { name: '跳过' }).click()
    expect(await isCompleted(page)).toBe(true)
    // Moving to another tab would give a tour that was merely hidden the chance to come back.
    await page.getByRole('button', { name: '工作' }).click()
    await expect(page).toHaveURL(/pages\/work\/work$/)
    await expect(page.getByRole('dialog')).toBeHidden()
  })
})

test('the focus leads to a new page, into what opens over it, and back', async ({ page }) => {
  await storeSession(page, newPhone())
  await page.goto('/#/pages/home/home')
  await expect(page.getByRole('heading', { name: '商务' })).toBeFocused()

  // Without `exact`, the name would also match AI发布 and 手工发布 on the sheet.
  const publish = page.getByRole('button', { name: '发布', exact: true })
  // `press` focuses the button before the key goes down, so the sheet has a place to return the
  // focus to.
  await publish.press('Enter')
  const sheet = dialog(page, '发布')
  await expect(sheet).toBeFocused()
  for (const name of ['关闭', 'AI发布', '手工发布']) {
    await page.keyboard.press('Tab')
    await expect(sheet.getByRole('button', { name })).toBeFocused()
  }
  // After the three buttons, the fourth Tab comes round to the sheet itself instead of leaving for
  // the page beneath.
  await page.keyboard.press('Tab')
  await expect(sheet).toBeFocused()
  await page.keyboard.press('Escape')
  await expect(publish).toBeFocused()

  await publish.press('Enter')
  await expect(sheet).toBeFocused()
  // In one breath, as on a busy phone.
  await sheet.evaluate(element => {
    // Both keys are dispatched in one synchronous run, so no frame is drawn between them. Events
    // made by script do not move the focus by themselves; only the app's handlers act, and
    // `bubbles` lets those on outer elements hear them.
    for (const key of ['Tab', 'Escape']) element.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }))
  })
  await expect(sheet).toBeHidden()
  await expect(publish).toBeFocused()
})
