import type { Browser, Page } from '@playwright/test'

/** A phone is some four times slower than a desk. */
const SLOWNESS = 4

export interface Phone {
  page: Page
  /** Answers once the frame that hears of it has begun. */
  touch(type: 'touchStart' | 'touchMove' | 'touchEnd', y?: number, x?: number): Promise<unknown>
  /** What the main thread has worked since the start, in milliseconds of a phone. */
  busyTime(): Promise<number>
  /** Flings through what is in front, towards its end or its start, and answers what each sixtieth of a second has cost. */
  fling(times: number, towards: 'end' | 'start'): Promise<number>
  /** What scripts and the page hold after cleaning up, in megabytes. */
  memory(): Promise<number>
}

/** What the phone of somebody who is signed in has stored. */
export async function signIn(page: Page, address: string, phone: string) {
  const answer = await page.request.post(new URL('/sandbox/client/account/auth/login', address).href, {
    data: { phone, code: '1234' },
  })
  const session = await answer.json()
  return { authToken: session.satoken, clientInfo: session, im: session.im }
}

/** Somebody who is signed in on a phone of their own, which has stored more. `address` serves the app. */
export async function openPhone(browser: Browser, address: string, phone = '13900000000', more: object = {}): Promise<Phone> {
  const context = await browser.newContext({
    locale: 'zh-CN',
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    isMobile: true,
  })
  const page = await context.newPage()
  const stored = { onboardingState: 'COMPLETED', ...(await signIn(page, address, phone)), ...more }
  await page.addInitScript(values => {
    for (const [key, value] of Object.entries(values)) localStorage.setItem(key, JSON.stringify(value))
  }, stored)

  const devtools = await context.newCDPSession(page)
  await devtools.send('Performance.enable', { timeDomain: 'threadTicks' })
  const metric = async (wanted: string) => {
    const { metrics } = await devtools.send('Performance.getMetrics')
    return metrics.find(({ name }) => name === wanted)!.value
  }
  const busyTime = async () => (await metric('TaskDuration')) * 1000 * SLOWNESS
  const touch: Phone['touch'] = (type, y, x = 195) =>
    devtools.send('Input.dispatchTouchEvent', { type, touchPoints: y === undefined ? [] : [{ x, y }] })

  return {
    page,
    touch,
    busyTime,
    async fling(times, towards) {
      const [start, before] = [performance.now(), await busyTime()]
      for (let fling = 0; fling < times; fling++) {
        const path = Array.from({ length: 11 }, (_, i) => 200 + i * 50)
        if (towards === 'end') path.reverse()
        await touch('touchStart', path[0])
        for (const y of path) await touch('touchMove', y)
        await touch('touchEnd')
        await page.waitForTimeout(250)
      }
      const frames = ((performance.now() - start) / 1000) * 60
      return ((await busyTime()) - before) / frames
    },
    async memory() {
      await devtools.send('HeapProfiler.collectGarbage')
      return (await metric('JSHeapUsedSize')) / 2 ** 20
    },
  }
}
