import type { Browser } from '@playwright/test'
import { openPhone } from './phone'

const PHONE = '13900000001'

const conversations = (count: number) =>
  Array.from({ length: count }, (_, i) => ({
    conversationID: `C2C${15000000000 + i}`,
    userID: String(15000000000 + i),
    name: `客户 ${i + 1}`,
    avatar: '',
    unread: 0,
    relationType: 0,
    preview: '好的，收到',
    time: 1_760_000_000_000 - i * 60_000,
  }))

/**
 * What a list of stored conversations costs the main thread of a phone, in milliseconds: until it stands there, and in each
 * sixtieth of a second in which the user flings through it while `perSecond` messages come in. `address` serves the app.
 */
export async function measureMessages(browser: Browser, address: string, count: number, perSecond: number) {
  const { page, busyTime, fling } = await openPhone(browser, address, PHONE, {
    [`conversationList_${PHONE}`]: conversations(count),
  })
  const post = (path: string, data: object) => page.request.post(new URL(`/sandbox${path}`, address).href, { data })

  await page.goto(`${address}#/packageCore/pages/commonFriends/commonFriends`)
  await page.waitForTimeout(3000)
  const beforeOpening = await busyTime()
  await page.evaluate(() => (window as unknown as { openPage: (url: string) => void }).openPage('/pages/news/news'))
  await page.getByText('客户 1', { exact: true }).waitFor()
  const opening = (await busyTime()) - beforeOpening
  await page.waitForTimeout(2000)

  let isWriting = true
  const write = async () => {
    for (let i = 0; isWriting; i++) {
      const question = { to: PHONE, conversationType: 'C2C', type: 'TIMTextElem', payload: { text: `第 ${i} 条` } }
      void post('/control/chat', { as: `137000100${10 + (i % 12)}`, operation: 'sendMessage', question }).catch(() => undefined)
      await new Promise(resolve => setTimeout(resolve, 1000 / perSecond))
    }
  }
  if (perSecond) void write()
  const scrolling = await fling(12, 'end')
  isWriting = false
  await page.context().close()
  return { opening, scrolling }
}
