import type { Browser } from '@playwright/test'

/** A phone is some four times slower than a desk. */
const SLOWNESS = 4
const PAGE = 'packageQuorvaneai/pages/longConversation/longConversation'

const answer = (i: number) => `第 ${i} 条。

## 结论

工商业储能仍在**快速增长**。

| 场景 | 回本周期 |
| --- | --- |
| 工业园区 | 4～5 年 |
| 充电站 | 5～6 年 |

1. 先做样板项目
2. 签按季度调价的协议

> 以上为估算`

const records = (count: number) =>
  Array.from({ length: count }, (_, i) =>
    i % 2 ? { role: 'AI', content: answer(i) } : { role: 'USER', content: `第 ${i} 个问题：市场怎么样？` },
  )

/**
 * What a stored conversation costs the main thread of a phone, in milliseconds: to open it, and in each sixtieth of a second in
 * which the user flings through it. `address` serves the app.
 */
export async function measureConversation(browser: Browser, address: string, count: number) {
  const context = await browser.newContext({ viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true })
  const page = await context.newPage()
  const signIn = await page.request.post(new URL('/sandbox/client/account/auth/login', address).href, {
    data: { phone: '13900000000', code: '1234' },
  })
  const session = await signIn.json()
  await page.addInitScript(clientInfo => {
    const stored = { onboardingState: 'COMPLETED', authToken: clientInfo.satoken, clientInfo }
    for (const [key, value] of Object.entries(stored)) localStorage.setItem(key, JSON.stringify(value))
  }, session)
  await page.route('**/historySession*', route =>
    route.fulfill({ json: { code: 200, data: { contents: records(count), selectedType: 1, memoryId: '7' } } }),
  )

  const devtools = await context.newCDPSession(page)
  await devtools.send('Performance.enable', { timeDomain: 'threadTicks' })
  const busyTime = async () => {
    const { metrics } = await devtools.send('Performance.getMetrics')
    return metrics.find(({ name }) => name === 'TaskDuration')!.value * 1000 * SLOWNESS
  }
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', y?: number) =>
    devtools.send('Input.dispatchTouchEvent', { type, touchPoints: y === undefined ? [] : [{ x: 195, y }] })

  await page.goto(`${address}#/${PAGE}`)
  await page.getByRole('dialog').getByRole('button').click()
  await page.waitForTimeout(1000)

  const beforeOpening = await busyTime()
  await page.evaluate(url => {
    localStorage.setItem('pendingSelectConversation', '{"id":"7","memoryId":"7","title":""}')
    ;(window as unknown as { openPage: (url: string) => void }).openPage(url)
  }, PAGE)
  await page.getByText(`第 ${count - 1} 条。`).waitFor()
  await page.waitForTimeout(1000)
  const opening = (await busyTime()) - beforeOpening

  const [start, before] = [performance.now(), await busyTime()]
  for (let fling = 0; fling < 12; fling++) {
    await touch('touchStart', 200)
    for (let y = 200; y <= 700; y += 50) await touch('touchMove', y)
    await touch('touchEnd')
    await page.waitForTimeout(250)
  }
  const frames = ((performance.now() - start) / 1000) * 60
  const scrolling = ((await busyTime()) - before) / frames
  await context.close()
  return { opening, scrolling }
}
