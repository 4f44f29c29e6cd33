/*
 * Lists, shows, publishes, edits and deletes business items, and records what accounts do with
 * them. All routes work on the shared `items` array, and `page`, `rowOf` and `detailOf` turn
 * entries into answers that combine the item with its counts and the reader's own marks. The loop
 * near the end adds one reading, one creating and one editing route for each entry of
 * `CAREER_ITEM_KINDS`. Changes to an item are refused unless the account is its publisher.
 */
import { Hono, type Context } from 'hono'
import { fieldsOf, numberOf, textOf, type Fields } from '@/core/answer'
import { CAREER_ITEM_KINDS, CAREER_ITEM_STATUS } from '@/features/items/kinds'
import { addItem, commentCounts, countOf, has, interact, items, type Item } from '../items/items'
import { ok, pageOf, refuse, type Env, type Family } from '../server'
import { accountOfToken, withAddresses, type Account } from '../world'

/**
 * These positions are the `type` values stored by `interact`, so changing the order would change
 * what existing marks mean.
 */
const [LIKE, DISLIKE, COLLECT] = [0, 1, 2]

/** Items can be read by anybody; who is signed in also sees what they did with them. */
const reader = (c: Context): Account | undefined => accountOfToken(c.req.header('satoken') ?? '')

const states = (item: Item, account?: Account) => ({
  isLike: has(account, item.id, 0, LIKE),
  isDisLike: has(account, item.id, 0, DISLIKE),
  isCollect: has(account, item.id, 0, COLLECT),
})

/**
 * The browse count is derived from the id and stays the same between requests: id 120 gives 4440 %
 * 4000 = 440. The 0 passed to `countOf` stands for the item itself, not one of its comments.
 */
const counts = ({ id }: Item) => ({
  likeCount: countOf(id, 0, LIKE),
  dislikeCount: countOf(id, 0, DISLIKE),
  collectCount: countOf(id, 0, COLLECT),
  commentCount: commentCounts.get(id) ?? 0,
  shareCount: 0,
  browseCount: (id * 37) % 4000,
})

const publisherOf = ({ publisher: { id, phone, name, avatar, company } }: Item) => ({
  userId: id,
  // The publisher's id at the chat service.
  username: phone,
  userName: name,
  nickName: name,
  avatar,
  company,
  verifyStatus: company ? '已认证' : '',
})

const rowOf = (item: Item, account?: Account) => ({
  id: item.id,
  itemType: item.itemType,
  name: item.fields.name,
  thumbnailPath: item.fields.thumbnailPath,
  videoPath: item.fields.videoPath ?? '',
  userInfo: publisherOf(item),
  status: item.status,
  ...states(item, account),
  ...counts(item),
})

/** Forms send the names of companies and people; pages get a record for each. */
const named = (...names: unknown[]) => (textOf(...names) ? { name: textOf(...names) } : undefined)

/**
 * Order matters in this object. Form fields come after the four unit records and would replace one
 * of the same name, while the id, type, publisher, counts and status come last, so a form can't
 * override them.
 */
const detailOf = (item: Item, account?: Account) => ({
  enterpriseInfo: named(item.fields.mainBodyId, item.fields.supplierId, item.fields.serviceProviderId, item.publisher.company),
  organizeUnitInfo: named(item.fields.organizeUnitId),
  undertakeUnitInfo: named(item.fields.undertakeUnitId),
  coOrganizeUnitInfo: named(item.fields.coOrganizeUnitId),
  ...item.fields,
  id: item.id,
  itemType: item.itemType,
  userInfo: publisherOf(item),
  interaction: counts(item),
  status: item.status,
  ...states(item, account),
})

/** The fields in which people search. */
const wordsOf = ({ itemType, fields }: Item): string => {
  // Turning everything into one JSON string lets a single `includes` search the nested values
  // together with the label and aliases of the kind. The match is exact, upper and lower case
  // included.
  const kind = CAREER_ITEM_KINDS.find(one => one.itemType === itemType)
  return JSON.stringify([fields, kind?.label, kind?.aliases])
}

/** One page of the items that pass. Lists answer with `code` 0. */
function page(c: Context, account: Account | undefined, passes: (item: Item) => boolean) {
  const { pageNum, pageSize, itemType, name } = c.req.query()
  // An absent or empty `itemType` or `name` drops that condition, but `passes` applies in every
  // case.
  const found = items.filter(
    item => passes(item) && (!itemType || item.itemType === itemType) && (!name || wordsOf(item).includes(name)),
  )
  // Only the requested page is turned into rows; `total` counts all matches, so the client can
  // tell whether more pages follow.
  const rows = pageOf(found, pageNum, pageSize).map(item => rowOf(item, account))
  return c.json(withAddresses({ code: 0, msg: '操作成功', rows, total: found.length }))
}

const isPublished = ({ status }: Item) => status === CAREER_ITEM_STATUS.published
const itemTypeOf = (segment: string) => CAREER_ITEM_KINDS.find(kind => kind.segment === segment)?.itemType
/**
 * Ids arrive as strings from paths and as unknown values from bodies. Text that is no number
 * becomes NaN, which equals no id, so nothing is found.
 */
const find = (id: unknown) => items.find(item => item.id === Number(id))

const open = new Hono()
  .get('/client/career/items', c => page(c, reader(c), isPublished))
  .get('/client/career/items/marketing', c => c.json(withAddresses(ok(rowOf(items.find(isPublished)!, reader(c))))))

const signedIn = new Hono<Env>()
  .get('/client/career/items/collect', c => page(c, c.var.account, item => has(c.var.account, item.id, 0, COLLECT)))
  .get('/client/career/items/ownRelease', c => page(c, c.var.account, item => item.publisher === c.var.account))
  .put('/client/career/items', async c => {
    const { id, status } = await c.req.json<Fields>()
    const item = find(id)
    // A missing item gives undefined here, which never equals the account. Unknown ids and other
    // people's items therefore get the same answer, and below this line the item is known to
    // exist.
    if (item?.publisher !== c.var.account) return c.json(refuse('该信息不存在'))
    item.status = numberOf(status)
    return c.json(ok())
  })
  .delete('/client/career/commons/:id', c => {
    const item = find(c.req.param('id'))
    if (item?.publisher !== c.var.account) return c.json(refuse('该信息不存在'))
    // The array is changed in place because other modules hold the same one; assigning a filtered
    // copy would leave them with the deleted item.
    items.splice(items.indexOf(item), 1)
    return c.json(ok())
  })
  .post('/client/career/interactives/saveData', async c => {
    const { sourceId, parentId, type } = await c.req.json<Fields>()
    if (!find(sourceId)) return c.json(refuse('该信息不存在'))
    // Without a `parentId` the mark belongs to the item; with one it belongs to that comment,
    // under the same key the comment rows read.
    interact(c.var.account, Number(sourceId), parentId ?? 0, numberOf(type))
    return c.json({ code: 0, msg: '操作成功' })
  })

for (const { segment, itemType } of CAREER_ITEM_KINDS) {
  const path = `/client/career/${segment}`
  open.get(`${path}/:id`, c => {
    const item = find(c.req.param('id'))
    // An id that exists but belongs to another kind is refused under this path, as is an unknown
    // one.
    if (item?.itemType !== itemType) return c.json(refuse('该信息不存在或已下架'))
    return c.json(withAddresses(ok(detailOf(item, reader(c)))))
  })
  signedIn.post(`${path}/`, async c => {
    const fields = fieldsOf(await c.req.json())
    if (!textOf(fields.name)) return c.json(refuse('请填写名称'))
    // What users publish is reviewed at once here.
    const item = addItem(c.var.account, itemType, fields, numberOf(fields.status))
    return c.json(ok({ id: item.id }))
  })
  signedIn.post(`${path}/:id`, async c => {
    const item = find(c.req.param('id'))
    if (item?.publisher !== c.var.account || item.itemType !== itemTypeOf(segment)) return c.json(refuse('该信息不存在'))
    // Values in an edit must be flat: one array or nested object refuses the whole form, while
    // strings, numbers and null pass.
    const fields = fieldsOf(await c.req.json())
    // Its publisher, say, is told by the server alone.
    if (Object.values(fields).some(value => value instanceof Object)) return c.json(refuse('参数格式错误'))
    // The form replaces `fields` as a whole, so a value left out of an edit is gone afterwards.
    // The id, type and publisher stay as they were.
    Object.assign(item, { fields, status: numberOf(fields.status) })
    return c.json(ok({ id: item.id }))
  })
}

export default { open, signedIn } satisfies Family
