import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from '@playwright/test'
import { PAGE_ROUTES } from '../src/core/routes'
import { api, chooseIdentity, expect, newDemoPhone, storeSession, test } from './support'

const SOURCE = join(import.meta.dirname, '../src')
const subjects = join(SOURCE, 'i18n/en/mainTexts')
const texts = readdirSync(subjects).flatMap(file => Object.entries(JSON.parse(readFileSync(join(subjects, file), 'utf8'))))
/** Sent by others who read Chinese; like all that people write, it stays as it is. */
const GREETING = '你好，希望能加你为好友'
/** What a reader of English must not see. */
const chinese = texts.filter(([text, english]) => text !== english && text !== GREETING).map(([text]) => text)

const pages = PAGE_ROUTES.map(({ path }) => path).filter(path => existsSync(join(SOURCE, `${path}.vue`)))
/** How many pages are looked at in one go. */
const BATCH = 15
const batches = Array.from({ length: Math.ceil(pages.length / BATCH) }, (_, i) => pages.slice(i * BATCH, (i + 1) * BATCH))

/** The texts in sight, once they have come. */
async function textsOf(page: Page): Promise<string[]> {
  let seen: string[] = []
  for (let count = -1; !seen.length || seen.length !== count;) {
    count = seen.length
    await page.waitForTimeout(400)
    seen = await page.evaluate(() => {
      const walker = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT)
      const found: string[] = []
      while (walker.nextNode()) {
        const { parentElement, textContent } = walker.currentNode
        const isInSight = parentElement?.checkVisibility({ visibilityProperty: true })
        // Rules stay in the language in which they bind.
        if (isInSight && textContent?.trim() && !parentElement!.closest('[lang=zh-CN]')) found.push(textContent.trim())
      }
      return found
    })
  }
  return seen
}

/** What stands in empty fields and is wider than they are. */
const findCut = (page: Page): Promise<string[]> =>
  page.evaluate(() => {
    const canvas = document.createElement('canvas').getContext('2d')!
    const inputs = [...document.querySelectorAll('input')].filter(input => input.checkVisibility())
    return inputs.flatMap(({ placeholder, clientWidth }, i) => {
      const { font, paddingLeft, paddingRight } = getComputedStyle(inputs[i]!)
      canvas.font = font
      const room = clientWidth - parseFloat(paddingLeft) - parseFloat(paddingRight)
      return canvas.measureText(placeholder).width > room + 2 ? placeholder : []
    })
  })

test.use({ locale: 'en-GB', viewport: { width: 320, height: 700 } })

for (const routes of batches)
  test(`no text from ${routes[0]} to ${routes.at(-1)} is left in Chinese or cut off`, async ({ page }) => {
    test.setTimeout(30_000 + routes.length * 5000)
    await storeSession(page, '13800006688')
    await page.goto('/#/pages/work/work')
    const left: string[] = []
    for (const route of routes) {
      // A tab closes what lies above it.
      for (const next of ['pages/work/work', route]) await page.evaluate(address => (location.hash = address), `/${next}`)
      const seen = await textsOf(page)
      const faults = [...chinese.filter(text => seen.includes(text)), ...(await findCut(page))]
      left.push(...faults.map(text => `${route}: ${text}`))
    }
    expect(left).toEqual([])
  })

test('what only those see who act for a company is not cut off either', async ({ page }) => {
  await page.setViewportSize({ width: 360, height: 800 })
  const { token } = await storeSession(page, newDemoPhone())
  await chooseIdentity(page, token, (await api(page, token, '/client/account/identity/list'))[1])
  for (const route of ['enterpriseProfileEdit', 'employeeProfileEdit']) {
    await page.goto(`/#/packageSettings/pages/${route}/${route}`)
    await expect(page.getByRole('textbox').first()).toBeVisible()
    expect.soft(await findCut(page), route).toEqual([])
  }
})

test("a newcomer's first slides speak English", async ({ page }) => {
  await page.goto('/')
  for (const slide of [1, 2, 3]) await expect(page.locator(`img[src$="/en/wenzi${slide}.png"]`)).toBeAttached()
})

test('a word that the search offers is read in English, and finds what is written in Chinese', async ({ page }) => {
  await storeSession(page, '13800006688')
  await page.goto('/#/packageCore/pages/search/search')
  await page.getByRole('button', { name: 'Funding', exact: true }).click()
  await expect(page.getByRole('textbox')).toHaveValue('Funding')
  await expect(page.getByText('工业视觉检测 A 轮融资')).toBeVisible()
})

test('in large text no word of an entry is broken', async ({ page }) => {
  await page.setViewportSize({ width: 390, height: 844 })
  await storeSession(page, '13800006688')
  for (const [route, entry] of [
    ['pages/my/my', 'Followers'],
    ['pages/news/news', 'Announcements'],
    ['packagePublish/publish/selectPublishType', 'Opportunities'],
  ]) {
    await page.goto(`/#/${route}`)
    await page.evaluate(() => document.documentElement.style.setProperty('-webkit-text-size-adjust', '150%'))
    const lines = page.getByRole('button', { name: entry }).evaluate(button => {
      const range = document.createRange()
      range.selectNodeContents(button.lastChild!)
      return range.getClientRects().length
    })
    expect.soft(await lines, entry).toBe(1)
  }
})
