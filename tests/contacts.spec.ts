import type { Page } from '@playwright/test'
import QRCode from 'qrcode'
import { actAs, breakNext, chooseFile, expect, newPerson, newPhone, reopen, storeSession, swipe, test, writeAs } from './support'

const CHAT = '/#/packageChat/pages/'

const nameOf = (phone: string) => `用户${phone.slice(-4)}`
const accept = (page: Page, person: string, userID: string) =>
  actAs(page, person, 'handleFriendApplication', { userID, action: 'SNS_APPLICATION_AGREE_AND_ADD' })

const BLOCKED = 20002
/** Answers the chat service's code. */
async function tryToWrite(page: Page, person: string, to: string): Promise<number> {
  const question = { to, conversationType: 'C2C', type: 'TIMTextElem', payload: { text: '在吗' } }
  const answer = await page.request.post('/sandbox/control/chat', { data: { as: person, operation: 'sendMessage', question } })
  return (await answer.json()).code
}

/** A signed-in user and friends of theirs. */
async function startWithFriends(page: Page, count: number) {
  const phone = newPhone()
  const session = await storeSession(page, phone)
  const friends: string[] = []
  for (let i = 0; i < count; i++) {
    friends.push(await newPerson(page))
    await actAs(page, friends[i]!, 'addFriend', { userID: phone })
    await accept(page, phone, friends[i]!)
  }
  return { ...session, phone, friends }
}

test('a request is accepted, and the two talk at once', async ({ page }) => {
  const phone = newPhone()
  const { accountId } = await storeSession(page, phone)
  const other = await newPerson(page)
  await actAs(page, other, 'addFriend', { userID: phone, wording: '展会上见过，想聊聊' })

  await page.goto('/#/pages/news/news')
  await page.getByRole('tab', { name: '通讯录' }).click()
  await page.getByRole('button', { name: '新朋友' }).click()
  await expect(page.getByText('展会上见过，想聊聊')).toBeVisible()
  const body = { ActionStatus: 'FAIL', ErrorInfo: '对方已注销' }
  await breakNext(page, { path: '/friend/requests/deal', accountId, body })
  await page.getByRole('button', { name: '同意' }).click()
  await expect(page.getByText('对方已注销')).toBeVisible()
  await page.getByRole('button', { name: '同意' }).click()

  await expect(page.getByRole('article').getByText('展会上见过，想聊聊')).toBeVisible()
  await page.locator('textarea').fill('好，您说')
  await page.locator('textarea').press('Enter')
  await writeAs(page, other, phone, '年用量 500 吨')
  await expect(page.getByText('年用量 500 吨')).toBeVisible()
})

test('in the circle, requests are declined and own ones followed', async ({ page }) => {
  const phone = newPhone()
  await storeSession(page, phone)
  const [one, two] = [await newPerson(page), await newPerson(page)]
  await actAs(page, one, 'addFriend', { userID: phone })
  await actAs(page, phone, 'addFriend', { userID: two })
  await page.goto('/#/pages/benefactor/benefactor')
  await page.getByRole('button', { name: '好友申请' }).click()
  await page.getByRole('button', { name: '拒绝' }).click()
  await page.getByRole('dialog').getByRole('button', { name: '拒绝' }).click()
  await expect(page.getByText('已拒绝', { exact: true })).toBeVisible()
  await page.getByRole('tab', { name: '我申请的 (1)' }).click()
  await expect(page.getByText(nameOf(two))).toBeVisible()
  await expect(page.getByText('等待中')).toBeVisible()
  await page.getByRole('tab', { name: '申请我的 (1)' }).click()
  await page.getByRole('button', { name: nameOf(one) }).click()
  await expect(page.getByRole('heading', { name: nameOf(one) })).toBeVisible()
})

test('somebody is found by their code, asked, and written to when they have accepted', async ({ page }) => {
  const phone = newPhone()
  await storeSession(page, phone)
  const other = await newPerson(page)
  await page.goto(`${CHAT}addFriend`)
  await expect(page.getByRole('img', { name: '我的二维码' })).toBeVisible()

  // What reads codes only comes now.
  await page.route(/qr-scanner/, route => route.abort(), { times: 1 })
  await page.getByRole('button', { name: '扫一扫' }).click()
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: '从相册选择' }).click()
  const buffer = await QRCode.toBuffer(`userID=${other}`, { width: 300 })
  await (await chooser).setFiles({ name: 'code.png', mimeType: 'image/png', buffer })

  await page.getByRole('button', { name: '添加', exact: true }).click()
  await page.getByLabel('招呼语').fill('北程小林')
  await page.goBack()
  await page.getByRole('button', { name: '继续填写' }).click()
  await page.getByRole('button', { name: '发送申请' }).click()
  await expect(page.getByText('好友申请已发送')).toBeVisible()

  await accept(page, other, phone)
  await page.reload()
  await page.getByPlaceholder('请输入手机号搜索好友').fill(other)
  await page.getByRole('button', { name: '搜索' }).click()
  await page.getByRole('button', { name: '开始聊天', exact: true }).click()
  await expect(page.getByRole('article').getByText('北程小林')).toBeVisible()
})

test('somebody is asked by a number that was copied from elsewhere', async ({ page }) => {
  await storeSession(page, newPhone())
  const other = await newPerson(page)
  await page.goto(`${CHAT}friendRequests`)
  await page.getByRole('button', { name: '添加好友' }).first().click()
  await page.getByPlaceholder('请输入手机号搜索好友').fill(`+86 ${other.replace(/^(...)(....)/, '$1-$2-')}`)
  await page.getByRole('button', { name: '搜索', exact: true }).click()
  await page.getByRole('button', { name: '添加', exact: true }).click()
  await page.getByRole('button', { name: '发送申请' }).click()
  await expect(page.getByText('好友申请已发送')).toBeVisible()
})

test('a blocked friend cannot write until the block ends, and a deleted one is gone', async ({ page }) => {
  const { phone, friends } = await startWithFriends(page, 1)
  const [friend] = friends as [string]

  await page.goto(`${CHAT}friendDetail?userId=${friend}`)
  await page.getByRole('button', { name: '更多' }).click()
  const block = page.getByRole('switch', { name: '加入黑名单' })
  await breakNext(page, { path: '/blacklistadd', body: { ActionStatus: 'FAIL', ErrorInfo: '操作过于频繁' } })
  await block.click()
  await expect(page.getByText('操作过于频繁')).toBeVisible()
  await expect(block).not.toBeChecked()
  await block.click()
  await expect(page.getByText('已加入黑名单')).toBeVisible()
  expect(await tryToWrite(page, friend, phone)).toBe(BLOCKED)

  await page.getByRole('button', { name: '返回' }).last().click()
  await expect(block).toHaveCount(0)
  await page.getByRole('button', { name: '更多' }).click()
  await expect(block).toBeChecked()
  await block.click()
  await expect(block).not.toBeChecked()
  expect(await tryToWrite(page, friend, phone)).toBe(0)

  await page.getByRole('button', { name: '删除好友' }).click()
  await page.getByRole('button', { name: '删除', exact: true }).click()
  await expect(page.getByText('暂时还没有消息')).toBeVisible()
  await page.getByRole('tab', { name: '通讯录' }).click()
  await expect(page.getByText('暂无好友')).toBeVisible()
})

test('a conversation that is swiped aside comes back with a tap, or is deleted', async ({ page }) => {
  const phone = newPhone()
  await storeSession(page, phone)
  const other = await newPerson(page)
  await writeAs(page, other, phone, '您好')
  await page.goto('/#/pages/news/news')
  const row = page.getByRole('button', { name: nameOf(other) }).first()
  // Whatever covers a new page for a moment has to be gone.
  await row.click({ trial: true })
  const { y } = (await row.boundingBox())!
  // A slow connection puts a line of 36 pixels above the list for a moment.
  const height = (y + 54) / page.viewportSize()!.height
  const deletion = page.getByRole('button', { name: `删除 ${nameOf(other)}` })
  await swipe(page, [0.8, height], [0.3, height])
  await expect(deletion).toBeInViewport()
  await row.tap()
  await expect(deletion).not.toBeInViewport()
  await swipe(page, [0.8, height], [0.3, height])
  await deletion.tap()
  await page.getByRole('dialog').getByRole('button', { name: '删除' }).click()
  await expect(page.getByText('暂时还没有消息')).toBeVisible()
})

test('a greeting reaches whom it is for, and the settings of a chat do what they say', async ({ page }) => {
  const phone = newPhone()
  const { accountId } = await storeSession(page, phone)
  const other = await newPerson(page)
  await page.goto(`${CHAT}userProfile?userID=${other}`)
  await page.getByRole('button', { name: '添加好友' }).click()
  await expect(page.getByText('好友申请已发送')).toBeVisible()
  await accept(page, other, phone)

  // A friend stays one when their card cannot be had.
  await breakNext(page, { path: '/friend/card/detail', accountId, status: 500 })
  await page.goto(`${CHAT}friendDetail?userId=${other}`)
  await page.getByRole('button', { name: '发送消息' }).click()
  await expect(page.getByRole('article').getByText(`你好，我是 ${nameOf(phone)}`)).toBeVisible()

  const contactData = encodeURIComponent(JSON.stringify({ userID: other, name: nameOf(other) }))
  await reopen(page, `${CHAT}chatSettings?contactData=${contactData}`)
  await page.getByRole('switch', { name: '加入黑名单' }).click()
  await expect(page.getByText('已加入黑名单')).toBeVisible()
  expect(await tryToWrite(page, other, phone)).toBe(BLOCKED)
})

test('a business card is written, shown to a friend, and taken back', async ({ page }) => {
  const { friends } = await startWithFriends(page, 1)
  await page.goto(`${CHAT}friendDetail?userId=${friends[0]}`)
  const sharing = page.getByRole('button', { name: '我的名片同步给对方' })
  await sharing.click()
  await page.getByRole('button', { name: '先完善我的名片' }).click()
  await page.getByLabel('姓名').fill('林知夏')
  await page.getByLabel('手机号').fill('13800006688')
  await page.getByRole('button', { name: '添加单位与职务' }).click()
  await page.getByLabel('单位').fill('北程科技')
  await page.getByRole('button', { name: '保存名片' }).click()
  await expect(page.getByText('请完整填写第1项单位与职务')).toBeVisible()
  await page.getByLabel('职务').fill('联合创始人')
  await page.getByRole('button', { name: '保存名片' }).click()

  await sharing.click()
  await expect(page.getByText('138 0000 6688')).toBeVisible()
  await page.route('**/friend/card/share', async route => (await route.fetch(), await route.abort()), { times: 1 })
  await page.getByRole('button', { name: '同步名片' }).click()
  await expect(page.getByText('名片已同步')).toBeVisible()
  await expect(sharing).toContainText('已同步')
  await sharing.click()
  await page.getByRole('button', { name: /^撤销对/ }).click()
  await page.getByRole('button', { name: '确认' }).click()
  await expect(sharing).toContainText('未同步')
})

test('a friend goes by the name that the user has given them', async ({ page }) => {
  const { friends, phone } = await startWithFriends(page, 1)
  await page.goto(`${CHAT}friendDetail?userId=${friends[0]}`)
  await page.getByRole('button', { name: '设置备注' }).click()
  await page.getByPlaceholder('请输入备注名（可不填）').fill('王总 展会')
  await page.getByRole('button', { name: '保存备注' }).click()
  await expect(page.getByText('备注已更新')).toBeVisible()
  await writeAs(page, friends[0]!, phone, '样品到了吗')
  await page.goto('/#/pages/news/news')
  await page.getByRole('button', { name: /王总 展会.*样品到了吗/ }).click()
  await expect(page.getByRole('heading', { name: '王总 展会' })).toBeVisible()

  // Whoever comes from elsewhere knows them by their nickname.
  await reopen(
    page,
    `/packageChat/pages/chatDetail?conversationID=C2C${friends[0]}&userID=${friends[0]}&name=${nameOf(friends[0]!)}`,
  )
  await expect(page.getByRole('heading', { name: '王总 展会' })).toBeVisible()

  // What they write while another page is open is announced by that name, too.
  await page.goto('/#/packageSettings/pages/settings/settings')
  await page.reload()
  await expect(async () => {
    await writeAs(page, friends[0]!, phone, '样品明天寄出')
    await expect(page.getByText('王总 展会：样品明天寄出')).toBeVisible({ timeout: 1000 })
  }).toPass()
})

test('a card that could not be loaded is not overwritten', async ({ page }) => {
  const { accountId } = await storeSession(page, newPhone())
  await breakNext(page, { path: '/client/mine/profile/detail', accountId, status: 500 })
  await page.goto(`${CHAT}myBusinessCard`)
  await expect(page.getByText('内容加载失败')).toBeVisible()
  await expect(page.getByRole('button', { name: '保存名片' })).toBeDisabled()
  await page.getByRole('button', { name: '重试' }).click()
  await expect(page.getByLabel('姓名')).toBeVisible()
})

test('a group is made, run, handed over and left', async ({ page }) => {
  const { friends } = await startWithFriends(page, 2)
  const [one, two] = friends.map(nameOf) as [string, string]
  await page.goto('/#/pages/news/news')
  await page.getByRole('tab', { name: '群组' }).click()
  await page.getByRole('button', { name: '发起群聊' }).click()
  for (const friend of [one, two]) await page.getByRole('checkbox', { name: friend }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await page.getByRole('button', { name: '群管理' }).click()

  await page.getByRole('button', { name: '群头像' }).click()
  await chooseFile(page, () => page.getByRole('button', { name: '更换头像' }).click(), 'public/static/items/cups.webp')
  await expect(page.getByRole('button', { name: '群头像' }).locator('img')).toHaveAttribute('src', /storage/)

  await page.getByRole('button', { name: 'ID: @TGS#' }).click()
  await page.getByPlaceholder('请输入群聊名称').fill('华东-铝材')
  await page.getByRole('button', { name: '确认' }).click()
  await expect(page.getByText('仅限中文、字母、数字和下划线', { exact: true })).toBeVisible()
  await page.getByPlaceholder('请输入群聊名称').fill('华东铝材')
  await page.getByRole('button', { name: '确认' }).click()
  await expect(page.getByRole('button', { name: '华东铝材' })).toBeVisible()

  await page.getByRole('button', { name: '群管理' }).click()
  await page.getByRole('button', { name: one }).click()
  await expect(page.getByText('已设置为管理员')).toBeVisible()
  await page.getByRole('button', { name: '群成员' }).click()
  await page.getByRole('button', { name: '管理', exact: true }).click()
  await page.getByRole('checkbox', { name: two }).click()
  await page.getByRole('button', { name: '移除所选（1）' }).click()
  await expect(page.getByRole('button', { name: '群成员 2人' })).toBeVisible()
  await page.getByRole('button', { name: '关闭' }).click()

  await page.getByRole('button', { name: '转让群主' }).click()
  await page.getByRole('button', { name: one }).click()
  // Its answer is lost.
  await page.route('**/owner/transfer?*', async route => (await route.fetch(), await route.abort()), { times: 1 })
  await page.getByRole('button', { name: '确认' }).click()
  await expect(page.getByRole('heading', { name: '群管理' })).toBeHidden()
  await expect(page.getByRole('heading', { name: '华东铝材' })).toBeVisible()
  // The settings now show what a member may do.
  await page.getByLabel('群管理').click()
  await expect(page.getByRole('button', { name: '转让群主' })).toBeHidden()
  await page.getByRole('button', { name: '退出群组' }).click()
  await page.getByRole('button', { name: '确认' }).click()
  await page.getByRole('tab', { name: '群组' }).click()
  await expect(page.getByText('暂无群组')).toBeVisible()
})

test('a group that the chat service has named opens with its talk', async ({ page }) => {
  await storeSession(page, '13800006688')
  await page.goto('/#/pages/news/news')
  await page.getByRole('tab', { name: '群组' }).click()
  await page.getByText('春季对接会邀请群').click()
  await expect(page.getByText('颜色很舒服')).toBeVisible()
  await page.getByRole('button', { name: '群管理' }).click()
  await expect(page.getByText('ID: @TGS#2QV4EXPO')).toBeVisible()
  await expect(page.getByText('5人')).toBeVisible()
})

test('an owner ends a group', async ({ page }) => {
  const { friends } = await startWithFriends(page, 1)
  await page.goto(`${CHAT}selectFriend?mode=group`)
  await page.getByRole('checkbox', { name: nameOf(friends[0]!) }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await page.getByRole('button', { name: '群管理' }).click()
  await page.getByRole('button', { name: '解散群组' }).click()
  await page.getByRole('button', { name: '确认' }).click()
  await page.getByRole('tab', { name: '群组' }).click()
  await expect(page.getByText('暂无群组')).toBeVisible()
})

test('every notice leads to its page', async ({ page }) => {
  await storeSession(page, '13800006688')
  await page.goto(`${CHAT}systemMessage`)
  for (const [button, address] of [
    ['去查看', 'executeRecordDetail?taskId=301'],
    ['查看报告', 'creditDetail?companyId=2001&reportedAt=.+'],
    ['去审核', 'joinEnterpriseReview?id=57'],
    ['查看身份', 'Identity/Identity'],
    ['去补充', 'certDetail/certDetail'],
  ]) {
    await page.getByRole('button', { name: button }).click()
    await expect(page).toHaveURL(new RegExp(`${address!.replace('?', '\\?')}$`))
    // Nobody goes back before they have seen the page.
    await page.waitForTimeout(700)
    await page.goBack()
    // Nobody reads the next notice sooner.
    await page.waitForTimeout(400)
  }
  await page.goto(`${CHAT}platformMessage`)
  await page.getByText('如何写好一条供应信息').click()
  await expect(page.getByText('☑ 已核对联系方式')).toBeVisible()
})

test('two thousand conversations stand there at once, down to the last', async ({ page }) => {
  const phone = newPhone()
  const { accountId } = await storeSession(page, phone)
  const rows = Array.from({ length: 2000 }, (_, i) => ({ conversationID: `C2C${i}`, userID: `${i}`, name: `客户${i + 1}` }))
  await page.addInitScript(
    ([key, value]) => localStorage.setItem(key!, value!),
    [`conversationList_${phone}`, JSON.stringify(rows)],
  )
  await breakNext(page, { path: '/recentcontactList', accountId, delay: 20_000 })
  await page.goto('/#/pages/news/news')
  await expect(page.getByText('客户1', { exact: true })).toBeVisible()
  await page.locator('main').evaluate(main => (main.scrollTop = main.scrollHeight))
  await expect(page.getByText('客户2000')).toBeInViewport()
})

const LISTS = [
  ['friendRequests', '/friend/requests/get', '暂无好友申请'],
  ['friendList', '/client/im/friendget', '暂无好友'],
  ['selectFriend', '/client/im/friendget', '暂无好友'],
  ['platformMessage', '/client/message/platform', '暂无消息'],
  ['systemMessage', '/client/system/notices', '暂无系统通知'],
  ['hiresMessage', '/hiresTaikList', '暂无招聘消息'],
  ['groupConversations', '/group/list', '暂无群聊消息'],
] as const

test('conversations and groups stand there while the chat service is silent', async ({ page }) => {
  await page.routeWebSocket(/ws\/im/, () => undefined)
  await storeSession(page, '13800006688')
  await page.goto('/#/pages/news/news')
  await expect(page.getByText('周明远', { exact: true })).toBeVisible({ timeout: 5000 })
  await expect(page.getByText('连接中…')).toBeVisible()
  await page.goto(`${CHAT}groupManage?groupID=20260301`)
  await expect(page.getByText('华东铝材供需群')).toBeVisible({ timeout: 5000 })
})

test('each list says when it is empty and when it failed', async ({ page }) => {
  const { accountId } = await storeSession(page, newPhone())
  for (const [name, path, empty] of LISTS) {
    await breakNext(page, { path, accountId, status: 500 })
    await page.goto(CHAT + name)
    await page.getByRole('button', { name: '重试' }).click()
    await expect(page.getByText(empty)).toBeVisible()
  }
})

test('a visitor is asked to sign in', async ({ page }) => {
  await page.goto(`${CHAT}friendRequests`)
  await expect(page).toHaveURL(/packageAuth/)
})
