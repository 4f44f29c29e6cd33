import type { Browser } from '@playwright/test'
import { openPhone } from './phone'

const MOVES = 240

/** What it costs the main thread of a phone, in milliseconds, to let a person's card follow the finger by one frame. */
export async function measureDeck(browser: Browser, address: string) {
  const { page, busyTime, touch } = await openPhone(browser, address, '13800006688')
  await page.goto(`${address}#/pages/benefactor/benefactor`)
  // The next card lies below.
  await page.locator('article').nth(1).waitFor()
  await page.waitForTimeout(1000)

  await touch('touchStart', 460)
  const before = await busyTime()
  for (let i = 0; i < MOVES; i++) await touch('touchMove', 460, 195 + 150 * Math.sin(i / 10))
  const frame = ((await busyTime()) - before) / MOVES
  const isFollowing = await page
    .locator('article')
    .nth(1)
    .evaluate(card => card.parentElement!.style.transform !== '')
  if (!isFollowing) throw new Error('The card does not follow the finger')
  await touch('touchEnd')
  await page.context().close()
  return frame
}
