import type { Browser } from '@playwright/test'

/** A phone is some four times slower than a desk. */
const SLOWNESS = 4
const SECONDS = 5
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
  const context = await browser.newContext({ viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true })
  const page = await context.newPage()
  const post = (path: string, data: object) => page.request.post(new URL(`/sandbox${path}`, address).href, { data })
  const session = await (await post('/client/account/auth/login', { phone: PHONE, code: '1234' })).json()
  await page.addInitScript(
    stored => {
      for (const [key, value] of Object.entries(stored)) localStorage.setItem(key, JSON.stringify(value))
    },
    {
      onboardingState: 'COMPLETED',
      authToken: session.satoken,
      clientInfo: session,
      im: session.im,
      [`conversationList_${PHONE}`]: conversations(count),
    },
  )

  const devtools = await context.newCDPSession(page)
  await devtools.send('Performance.enable', { timeDomain: 'threadTicks' })
  const busyTime = async () => {
    const { metrics } = await devtools.send('Performance.getMetrics')
    return metrics.find(({ name }) => name === 'TaskDuration')!.value * 1000 * SLOWNESS
  }
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', y?: number) =>
    devtools.send('Input.dispatchTouchEvent', { type, touchPoints: y === undefined ? [] : [{ x: 195, y }] })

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
  const [start, before] = [performance.now(), await busyTime()]
  while (performance.now() - start < SECONDS * 1000) {
    await touch('touchStart', 700)
    for (let y = 700; y >= 200; y -= 50) await touch('touchMove', y)
    await touch('touchEnd')
    await page.waitForTimeout(250)
  }
  isWriting = false
  const frames = ((performance.now() - start) / 1000) * 60
  const scrolling = ((await busyTime()) - before) / frames
  await context.close()
  return { opening, scrolling }
}
