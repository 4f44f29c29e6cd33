import type { Page } from '@playwright/test'
import {
  actAs,
  agree,
  breakNext,
  chooseFile,
  comeBack,
  expect,
  hold,
  newPerson,
  newPhone,
  reopen,
  SMS_CODE,
  storeSession,
  test,
  writeAs,
} from './support'

const ZHOU = '13700010001'
const chatWith = (id: string, more = {}) => {
  const contactData = JSON.stringify({ userID: id, name: '周明远', ...more })
  return `/#/packageChat/pages/chatDetail?${new URLSearchParams({ conversationID: `C2C${id}`, contactData })}`
}
const field = 'textarea'

test('messages appear at once, go out when the line is back, and arrive by themselves', async ({ page }) => {
  const phone = newPhone()
  await storeSession(page, phone)
  const other = await newPerson(page)
  await reopen(page, chatWith(other, { isStranger: true, relationType: 2 }))
  await expect(page.getByText('连接中…')).toBeHidden()
  await expect(page.getByText('对方回复前，你只能发送一条消息')).toBeVisible()

  await actAs(page, phone, 'drop')
  await page.locator(field).fill('周总好，想订 5 吨型材')
  await page.locator(field).press('Enter')
  await expect(page.getByText('周总好，想订 5 吨型材')).toBeVisible()
  await expect(page.getByLabel('发送中')).toBeHidden({ timeout: 15_000 })

  // One message, until a stranger has answered; also after the chat was left.
  await page.reload()
  await expect(page.getByText('周总好，想订 5 吨型材')).toBeVisible()
  await expect(page.getByPlaceholder('等待对方回复后可继续聊天')).toBeVisible()
  // What somebody else writes at the same time stands in their chat alone.
  await writeAs(page, await newPerson(page), phone, '明天来展位吗？')
  await writeAs(page, other, phone, '没问题，要什么颜色？')
  await expect(page.getByText('没问题，要什么颜色？')).toBeVisible()
  await expect(page.getByRole('main').getByText('明天来展位吗？')).toHaveCount(0)
  await page.locator(field).fill('香槟色')
  await page.getByRole('button', { name: '发送' }).click()
  await expect(page.getByText('香槟色', { exact: true })).toHaveCount(1)

  // Also where whoever opens the chat does not know how the two have met.
  await page.goto(chatWith(other))
  await page.reload()
  await expect(page.getByText('香槟色', { exact: true })).toBeVisible()
  await expect(page.getByPlaceholder('请输入聊天内容')).toBeVisible()
  await expect(page.getByText('你们还不是好友，无法聊天')).toBeHidden()
})

test('a chat opens at its newest message, and older ones join above without a jump', async ({ page }) => {
  const phone = newPhone()
  await storeSession(page, phone)
  const friend = await newPerson(page)
  await actAs(page, friend, 'addFriend', { userID: phone })
  await actAs(page, phone, 'handleFriendApplication', { userID: friend })
  for (let i = 1; i <= 40; i++) await writeAs(page, friend, phone, `第${i}批已发货`)
  await page.goto(chatWith(friend))
  const list = page.locator('main', { has: page.getByRole('log') })
  const placeOf = (text: string) => page.getByText(text, { exact: true }).evaluate(one => one.getBoundingClientRect().top)
  await expect(page.getByText('第40批已发货')).toBeInViewport()
  await page.waitForTimeout(500)
  await expect(page.getByText('第40批已发货')).toBeInViewport()

  await expect(page.getByText('第26批已发货')).toBeAttached()
  await expect(page.getByText('第25批已发货')).not.toBeAttached()
  const place = await list.evaluate(main => ((main.scrollTop = 40), main.getBoundingClientRect().top - 40))
  await expect(page.getByText('第25批已发货')).toBeAttached()
  expect(Math.abs((await placeOf('第26批已发货')) - place)).toBeLessThan(80)
})

test('two people write at once over a line that keeps breaking: nothing is lost, doubled or out of order', async ({
  page,
  browser,
}) => {
  const phone = newPhone()
  await storeSession(page, phone)
  const other = await newPerson(page)
  await actAs(page, phone, 'addFriend', { userID: other })
  await actAs(page, other, 'handleFriendApplication', { userID: phone })
  const theirs = await (await browser.newContext()).newPage()
  await storeSession(theirs, other)
  await page.goto(chatWith(other))
  await theirs.goto(chatWith(phone))

  const COUNT = 15
  const drops = (async () => {
    for (let drop = 0; drop < 4; drop++) {
      await actAs(page, drop % 3 ? phone : other, 'drop')
      await page.waitForTimeout(200 + Math.random() * 500)
    }
  })()
  for (let i = 0; i < COUNT; i++) {
    for (const [writer, name] of [
      [page, '甲'],
      [theirs, '乙'],
    ] as const) {
      await writer.locator(field).fill(`${name}${i}。`)
      await writer.locator(field).press('Enter')
    }
  }
  await drops

  const talk = async (reader: Page) => (await reader.getByRole('article').allInnerTexts()).join().match(/[甲乙]\d+/g)!
  await expect(async () => {
    expect(await page.getByLabel('发送中').count()).toBe(0)
    const seen = await talk(page)
    for (const name of '甲乙')
      expect(seen.filter(text => text.startsWith(name))).toEqual(Array.from({ length: COUNT }, (_, i) => `${name}${i}`))
    expect(await talk(theirs)).toEqual(seen)
  }).toPass({ timeout: 30_000 })
})

test('a chat that is opened without a line, or goes on elsewhere, says so and comes back', async ({ page }) => {
  const phone = newPhone()
  let isBroken = true
  await page.routeWebSocket(/ws\/im/, socket => void (isBroken ? socket.close() : socket.connectToServer()))
  await storeSession(page, phone)
  const friend = await newPerson(page)
  await actAs(page, phone, 'addFriend', { userID: friend })
  await actAs(page, friend, 'handleFriendApplication', { userID: phone })
  await page.goto(chatWith(friend))
  await expect(page.getByText('暂时连接不上')).toBeVisible()
  await page.locator(field).fill('等有了网络再说')
  await page.locator(field).press('Enter')
  await page.locator(field).fill('还有')
  // The app is closed, and the chat not opened again.
  await page.goto('/#/pages/news/news')
  await page.reload()
  isBroken = false
  const sent = () => page.evaluate(() => !localStorage.getItem('kept:unsentMessages')!.includes('等有了网络再说'))
  await expect.poll(sent, { timeout: 15_000 }).toBe(true)
  await page.goto(chatWith(friend))
  await expect(page.getByText('等有了网络再说')).toHaveCount(1)
  await expect(page.getByLabel('发送中')).toBeHidden()
  await expect(page.locator(field)).toHaveValue('还有')

  // Whoever stays on the other phone is not signed in here again by any page.
  await actAs(page, phone, 'kick')
  await page.getByRole('dialog').getByRole('button', { name: '返回' }).click()
  await page.goto('/#/pages/news/news')
  const hint = page.getByText('连接已断开，点击重新连接')
  await hint.waitFor()
  await page.goto(chatWith(friend))
  const staysHere = page.getByRole('button', { name: '在此继续' })
  await staysHere.waitFor()
  // A page that takes the place of the question is not closed by it.
  await page.goto('/#/pages/news/news')
  await hint.waitFor()
  await page.goto(chatWith(friend))
  await staysHere.click()
  await writeAs(page, friend, phone, '还在吗？')
  await expect(page.getByText('还在吗？')).toBeVisible()
})

test('whoever has blocked the user gets nothing, and a refused message can be sent again', async ({ page }) => {
  const phone = newPhone()
  await storeSession(page, phone)
  await reopen(page, chatWith(ZHOU, { isStranger: true, relationType: 2 }))
  await expect(page.getByPlaceholder('请输入聊天内容')).toBeVisible()
  await actAs(page, ZHOU, 'addToBlackList', { userIDList: [phone] })
  await page.locator(field).fill('在吗')
  await page.locator(field).press('Enter')
  await expect(page.getByText('对方已将您加入黑名单，无法发送')).toBeVisible()
  await actAs(page, ZHOU, 'removeFromBlackList', { userIDList: [phone] })
  await page.getByRole('button', { name: '重新发送' }).click()
  await expect(page.getByRole('button', { name: '重新发送' })).toBeHidden()
  await expect(page.getByText('在吗', { exact: true })).toHaveCount(1)
})

test('a former friend reads what was said, and asks anew before they write', async ({ page }) => {
  const phone = newPhone()
  await storeSession(page, phone)
  const friend = await newPerson(page)
  await actAs(page, phone, 'addFriend', { userID: friend })
  await actAs(page, friend, 'handleFriendApplication', { userID: phone })
  await writeAs(page, friend, phone, '先这样')
  await page.goto(chatWith(friend))
  await page.locator(field).fill('好')
  await actAs(page, friend, 'deleteFriend', { userIDList: [phone] })
  await expect(page.getByPlaceholder('你们还不是好友，无法聊天')).toBeVisible()
  await page.reload()
  await expect(page.getByText('先这样')).toBeVisible()
  await page.getByRole('button', { name: '加为好友' }).click()
  await page.getByLabel('招呼语').fill('再联系')
  await page.getByRole('button', { name: '发送申请' }).click()
  await expect(page.getByRole('main').getByText('好友申请已发送')).toBeVisible()
  await expect(page.getByRole('button', { name: '加为好友' })).toBeHidden()
})

test('a refused message can be given up', async ({ page }) => {
  const phone = newPhone()
  await storeSession(page, phone)
  const other = await newPerson(page)
  await actAs(page, other, 'addToBlackList', { userIDList: [phone] })
  await reopen(page, chatWith(other, { isStranger: true, relationType: 2 }))
  await page.locator(field).fill('在吗')
  await page.locator(field).press('Enter')
  await expect(page.getByRole('button', { name: '重新发送' })).toBeVisible()
  // Keys find the same menu.
  await page.getByRole('button', { name: '更多', exact: true }).press('Enter')
  await page.getByText('取消', { exact: true }).click()
  await hold(page, page.getByText('在吗', { exact: true }))
  await page.getByText('删除', { exact: true }).click()
  await expect(page.getByRole('article')).toHaveCount(0)
})

test('a picture is sent, an emoji picked, and people who are no friends cannot write', async ({ page }) => {
  await storeSession(page, '13800006688')
  await page.goto(chatWith(ZHOU))
  const talk = page.getByRole('article')
  await expect(talk.last()).toBeVisible()
  const before = await page.getByAltText('图片').count()
  await page.getByRole('button', { name: '更多功能' }).click()
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: '相册' }).click()
  await (await chooser).setFiles('public/static/items/cups.webp')
  await expect(page.getByAltText('图片')).toHaveCount(before + 1)
  await page.getByRole('button', { name: '表情' }).click()
  await page.getByRole('tab', { name: '手势' }).click()
  await page.getByRole('button', { name: '👍' }).click()
  await expect(page.locator(field)).toHaveValue('👍')
  // What is open below leaves the way back free.
  await page.getByRole('button', { name: '返回' }).click()
  await expect(page).toHaveURL(/pages\/home\/home/)

  await page.goto(chatWith('13900010003'))
  await expect(page.getByPlaceholder('你们还不是好友，无法聊天')).toBeVisible()
})

test('a link neither names the other side nor speaks for the user', async ({ page }) => {
  await storeSession(page, newPhone())
  const other = await newPerson(page)
  const given = { name: '官方客服', isStranger: true, relationType: 2, fromTalentHireChat: true }
  await page.goto(`${chatWith(other, given)}&type=job&name=官方客服`)
  await expect(page.getByPlaceholder('你们还不是好友，无法聊天')).toBeVisible()
  await expect(page.getByRole('article')).toHaveCount(0)
  await expect(page.getByText('官方客服')).toHaveCount(0)
})

test('what is written while the session runs out goes to nobody in the name of the next user', async ({ page }) => {
  const phone = newPhone()
  await storeSession(page, phone)
  const friend = await newPerson(page)
  await actAs(page, phone, 'addFriend', { userID: friend })
  await actAs(page, friend, 'handleFriendApplication', { userID: phone })
  await writeAs(page, friend, phone, '在吗？')
  await page.goto(chatWith(friend))
  await expect(page.getByText('在吗？')).toBeVisible()
  await page.locator(field).fill('只给你看')
  await breakNext(page, { path: '/client/login/clientInfo', status: 401 })
  await comeBack(page)
  await expect(page.getByText('登录已过期，请重新登录')).toBeVisible()
  await expect(page.getByText('在吗？')).toBeVisible()
  await expect(page.locator(field)).toBeHidden()

  await page.getByRole('button', { name: '去登录' }).click()
  await agree(page)
  await page.getByLabel('手机号').fill(newPhone())
  await page.getByText('获取验证码').click()
  await page.getByLabel('验证码', { exact: true }).fill(SMS_CODE)
  await page.getByRole('button', { name: '验证码登录' }).click()
  await expect(page).toHaveURL(/guideProfile/)
  await page.evaluate(address => (location.hash = address), chatWith(friend).slice(2))
  await expect(page.locator(field)).toHaveValue('')
})

test('a picture that waits for the line goes out when its sender has signed in again', async ({ page }) => {
  const phone = newPhone()
  let isBroken = true
  await page.routeWebSocket(/ws\/im/, socket => void (isBroken || socket.connectToServer()))
  await storeSession(page, phone)
  const friend = await newPerson(page)
  await actAs(page, phone, 'addFriend', { userID: friend })
  await actAs(page, friend, 'handleFriendApplication', { userID: phone })
  await page.goto(chatWith(friend))
  await page.getByRole('button', { name: '更多功能' }).click()
  await chooseFile(page, () => page.getByRole('button', { name: '相册' }).click(), 'public/static/items/cups.webp')
  await expect(page.getByLabel('发送中')).toBeVisible()

  await breakNext(page, { path: '/client/login/clientInfo', status: 401 })
  await page.reload()
  isBroken = false
  await agree(page)
  await page.getByLabel('手机号').fill(phone)
  await page.getByText('获取验证码').click()
  await page.getByLabel('验证码', { exact: true }).fill(SMS_CODE)
  await page.getByRole('button', { name: '验证码登录' }).click()
  await expect(page).toHaveURL(/longConversation/)
  await page.evaluate(address => (location.hash = address), chatWith(friend).slice(2))
  await expect(page.getByAltText('图片')).toBeVisible()
  await expect(page.getByLabel('发送中')).toBeHidden()
  await expect(page.getByRole('button', { name: '重新发送' })).toBeHidden()
})

test('two windows keep what waits in either', async ({ page, context }) => {
  const phone = newPhone()
  await page.routeWebSocket(/ws\/im/, socket => socket.close())
  await storeSession(page, phone)
  const [one, other] = [await newPerson(page), await newPerson(page)]
  const second = await context.newPage()
  await second.routeWebSocket(/ws\/im/, socket => socket.close())
  await page.goto(chatWith(one))
  await second.goto(chatWith(other))
  for (const [writer, text] of [
    [page, '甲'],
    [second, '乙'],
  ] as const) {
    await writer.locator(field).fill(text)
    await writer.locator(field).press('Enter')
    await expect(writer.getByLabel('发送中')).toBeVisible()
  }
  const kept = await page.evaluate(() => localStorage.getItem('kept:unsentMessages'))
  expect([kept?.includes('甲'), kept?.includes('乙')]).toEqual([true, true])
})
