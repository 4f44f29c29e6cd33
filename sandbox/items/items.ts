import { textOf, type Fields } from '@/core/answer'
import { CAREER_ITEM_STATUS } from '@/features/items/kinds'
import { personNamed } from '../people'
import type { Account } from '../world'
import { MARKET } from './market'
import { SEED, type Seed } from './seed'

export interface Item {
  id: number
  itemType: string
  publisher: Account
  /** What the publishing form sent. */
  fields: Fields
  status: number
}

export const items: Item[] = []
let lastId = 5000

const itemOf = (publisher: Account, itemType: string, fields: Fields, status: number): Item => ({
  id: ++lastId,
  itemType,
  publisher,
  fields,
  status,
})

/** The newest item stands first. */
export function addItem(...given: Parameters<typeof itemOf>): Item {
  const item = itemOf(...given)
  items.unshift(item)
  return item
}

/** The rich text of an item travels in Base64. */
const richText = (html: unknown) => Buffer.from(textOf(html)).toString('base64')

function ready([publisher, itemType, name, picture, fields]: Seed): Parameters<typeof itemOf> {
  const cover = picture && `/static/items/${picture}`
  const content = { name, thumbnailPath: cover, imgPaths: cover, videoPath: '', ...fields }
  const rich = richText(fields.fetchText)
  return [personNamed(publisher).account, itemType, { ...content, fetchText: rich }, CAREER_ITEM_STATUS.published]
}
for (const seed of SEED.toReversed()) addItem(...ready(seed))
for (const seed of MARKET) items.push(itemOf(...ready(seed)))
const lastReady = lastId

/** Who did what: a key for each account, item, comment (0 for the item itself) and kind of interaction. */
const done = new Set<string>()
const seedCounts = (id: number, type: number) => (id * 7 + type * 3) % (type === 1 ? 4 : 90)

export function interact(account: Account, itemId: number, parentId: unknown, type: number): void {
  const key = `${account.id}/${itemId}/${String(parentId)}/${type}`
  if (!done.delete(key)) done.add(key)
}

export const has = (account: Account | undefined, itemId: number, parentId: unknown, type: number): boolean =>
  !!account && done.has(`${account.id}/${itemId}/${String(parentId)}/${type}`)

export const countOf = (itemId: number, parentId: unknown, type: number): number =>
  [...done].filter(key => key.endsWith(`/${itemId}/${String(parentId)}/${type}`)).length +
  (parentId === 0 && itemId <= lastReady ? seedCounts(itemId, type) : 0)

/** How many comments an item has; kept by whoever keeps the comments. */
export const commentCounts = new Map<number, number>()
