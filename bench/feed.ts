import type { Browser } from '@playwright/test'
import { openPhone } from './phone'

const PICTURES = ['profiles', 'cups', 'copper', 'samples', 'gears', 'boxes']

const item = (id: number) => ({
  id,
  itemType: id % 9 ? 'supply_chain' : 'consult_video',
  name: `第 ${id} 条：工业铝型材现货，支持来图定制`,
  thumbnailPath: id % 5 ? `/static/items/${PICTURES[id % 6]}.webp` : '',
  videoPath: id % 9 ? '' : '/static/items/gears.webm',
  userInfo: { userName: '陈默', avatar: '/static/people/chenmo.webp' },
  likeCount: id % 90,
  status: 0,
})

/** Scrolls the home tab until `count` items have come: what a frame costs then, how many films play, and the memory that is held. */
export async function measureFeed(browser: Browser, address: string, count: number) {
  const { page, fling, memory } = await openPhone(browser, address)
  await page.route('**/client/career/items?*', route => {
    const query = new URL(route.request().url()).searchParams
    const [number, size] = [Number(query.get('pageNum')), Number(query.get('pageSize'))]
    const rows = Array.from({ length: Math.min(size, count - (number - 1) * size) }, (_, i) => item((number - 1) * size + i + 1))
    return route.fulfill({ json: { code: 0, rows } })
  })
  await page.goto(`${address}#/pages/home/home`)
  await page.getByRole('link').first().waitFor()
  const list = page.getByRole('main').last()
  while (await page.getByText('哎呀,已经到底了啊').isHidden()) {
    await list.evaluate(main => main.scrollTo(0, main.scrollHeight))
    await page.waitForTimeout(50)
  }
  const frame = Math.max(await fling(12, 'start'), await fling(12, 'end'))
  const films = await page.evaluate(() => [...document.querySelectorAll('video')].filter(film => !film.paused).length)
  const held = await memory()
  await page.context().close()
  return { frame, films, memory: held }
}
