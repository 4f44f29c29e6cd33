import type { Page } from '@playwright/test'
import { api, expect, newPhone, storeSession, test } from './support'

/**
 * Each call turns these on or off, whichever they were. They end as the user wants them, though another phone has pressed meanwhile, and
 * though a press hangs on the line while the user presses again.
 */
interface Toggle {
  what: string
  /** Makes what is pressed; answers what stands in addresses under its name. */
  prepare?: (page: Page, token: string) => Promise<Record<string, string>>
  page: string
  button: string
  /** The last on the page that is called so. */
  last?: boolean
  sends: string
  change: object
  there: string
  /** Stands in the answer while it is on. */
  on: string
}

const ITEM = '/client/career/bidding-procurements/5007'
const ON_ITEM = {
  page: 'packageDetails/details/biddingDetail?id=5007',
  sends: '/client/career/interactives/saveData',
  there: ITEM,
}

const ON_POST = {
  async prepare(page: Page, token: string) {
    await api(page, token, '/client/noble/circle/item/add', { name: '车间一角', imgPaths: '', thumbnailPath: '' })
    const [{ id }] = await api(page, token, '/client/my/noble/circle/item/list?pageNum=1&pageSize=1')
    const comment = await api(page, token, '/client/noble/circle/comment/add', { sourceId: id, content: '欢迎来看' })
    return { id, comment: comment.id }
  },
  page: 'packageBenefactor/benefactor/freeReleaseDetails/freeReleaseDetails?id={id}',
  button: '点赞',
  sends: '/client/noble/circle/interactive/add',
}

const TOGGLES: Toggle[] = [
  {
    ...ON_ITEM,
    what: 'a like for an item',
    button: '点赞',
    change: { sourceId: '5007', parentId: 0, type: 0 },
    on: '"isLike":true',
  },
  {
    ...ON_ITEM,
    what: 'an item in one’s collection',
    button: '收藏',
    change: { sourceId: '5007', parentId: 0, type: 2 },
    on: '"isCollect":true',
  },
  {
    ...ON_POST,
    what: 'a like for a post',
    last: true,
    change: { sourceId: '{id}', type: 0 },
    there: '/client/noble/circle/item/{id}',
    on: '"isLike":1',
  },
  {
    ...ON_POST,
    what: 'a like for a comment',
    change: { sourceId: '{comment}', type: 0 },
    there: '/client/noble/circle/comment/list?id={id}',
    on: '"isLike":true',
  },
]

for (const { what, prepare, page: address, button: name, last, sends, change, there, on } of TOGGLES)
  test(`${what} ends as the user wants it`, async ({ page }) => {
    const { token } = await storeSession(page, newPhone())
    const places = (await prepare?.(page, token)) ?? {}
    const fillIn = (text: string) => text.replace(/{(\w+)}/g, (_, place) => places[place]!)
    const stored = async () => JSON.stringify(await api(page, token, fillIn(there))).includes(on)
    await page.goto(`/#/${fillIn(address)}`)
    const found = page.getByRole('button', { name })
    const button = last ? found.last() : found.first()
    await expect(button).toHaveAttribute('aria-pressed', 'false')

    // On another phone.
    await api(page, token, sends, JSON.parse(fillIn(JSON.stringify(change))))
    await button.click()
    await expect(button).toHaveAttribute('aria-pressed', 'true')
    await page.waitForLoadState('networkidle')
    expect(await stored()).toBe(true)

    let arrive = () => {}
    const line = new Promise<void>(resolve => (arrive = resolve))
    await page.route(`**${sends}`, route => line.then(() => route.continue()), { times: 1 })
    const first = page.waitForResponse(response => response.url().endsWith(sends))
    await button.click()
    await expect(button).toHaveAttribute('aria-pressed', 'false')
    await button.click()
    await page.waitForTimeout(3500)
    arrive()
    await first
    await expect.poll(stored).toBe(true)
    await expect(button).toHaveAttribute('aria-pressed', 'true')
  })
