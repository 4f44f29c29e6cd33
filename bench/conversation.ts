import type { Browser } from '@playwright/test'
import { openPhone } from './phone'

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
  const { page, busyTime, fling } = await openPhone(browser, address)
  await page.route('**/historySession*', route =>
    route.fulfill({ json: { code: 200, data: { contents: records(count), selectedType: 1, memoryId: '7' } } }),
  )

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

  const scrolling = await fling(12, 'start')
  await page.context().close()
  return { opening, scrolling }
}
