import type { Browser } from '@playwright/test'
import { openPhone } from './phone'

/**
 * What a chat between two people costs the main thread of a phone, in milliseconds, once `count` messages are loaded: to send one
 * more, and to take one in. `address` serves the app.
 */
export async function measureChat(browser: Browser, address: string, count: number) {
  const [phone, friend] = ['2', '3'].map(person => `139${person}${String(count).padStart(7, '0')}`) as [string, string]
  const { page, busyTime } = await openPhone(browser, address, phone)
  const as = async (person: string, operation: string, question: object) => {
    const data = { as: person, operation, question }
    await page.request.post(new URL('/sandbox/control/chat', address).href, { data })
  }
  const write = (text: string) =>
    as(friend, 'sendMessage', { to: phone, conversationType: 'C2C', type: 'TIMTextElem', payload: { text } })

  await page.request.post(new URL('/sandbox/client/account/auth/login', address).href, { data: { phone: friend, code: '1234' } })
  await as(phone, 'addFriend', { userID: friend })
  await as(friend, 'handleFriendApplication', { userID: phone })
  for (let i = 0; i < count; i++) await write(`第 ${i} 条：样品已经寄出，请注意查收`)
  await page.goto(`${address}#/packageChat/pages/chatDetail?conversationID=C2C${friend}`)
  const messages = page.getByRole('article')
  await messages.first().waitFor()
  await page.evaluate(async wanted => {
    const log = document.querySelector('[role=log]')!
    while (log.querySelectorAll('article').length < wanted) {
      log.parentElement!.scrollTo(0, 0)
      await new Promise(resolve => setTimeout(resolve, 10))
    }
    log.parentElement!.scrollTo(0, log.parentElement!.scrollHeight)
  }, count)
  await page.waitForTimeout(1000)

  const costOf = async (text: string, work: () => Promise<unknown>) => {
    const before = await busyTime()
    await work()
    await page.waitForTimeout(1500)
    const cost = (await busyTime()) - before
    // Looking for it costs time of its own.
    await messages.filter({ hasText: text }).waitFor()
    return cost
  }
  const field = page.getByPlaceholder('请输入聊天内容')
  await field.fill('收到了')
  const sending = await costOf('收到了', () => field.press('Enter'))
  const hearing = await costOf('那就好', () => write('那就好'))
  await page.context().close()
  return { sending, hearing }
}
