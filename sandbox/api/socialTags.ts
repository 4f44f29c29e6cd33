/*
 * Offers a tree of tags from which users describe themselves and the people they want to meet. On
 * loading, the nested table is turned into numbered nodes, and a second tree for wishes is derived
 * from the first. Both choices are stored per account as ids of leaves, which are checked against
 * the tree before saving. The order of the definitions matters, since each step runs at once and
 * uses the one before.
 */
import { Hono } from 'hono'
import { ok, refuse, type Env, type Family } from '../server'
import { demoAccount, perAccount } from '../world'

/**
 * The first entry is the name and the rest are its children; a bare string is a tag with nothing
 * below it.
 */
type Branch = readonly [name: string, ...children: (Branch | string)[]]

/** Kinds of tags, their categories, and the tags themselves. */
const TREE: readonly Branch[] = [
  ['行业', ['材料', '铝型材', '新材料', '陶瓷'], ['制造', '精益生产', '智能装备'], ['流通', '供应链', '冷链', '会展']],
  ['业务', ['市场', '出口', '出海', '渠道拓展'], ['资本', '融资', '并购', '投资']],
  ['兴趣', ['运动', '徒步', '羽毛球', '马拉松'], ['生活', '钓鱼', '茶', '摄影']],
]

/**
 * Has to stand above the tree, because `nodeOf` already counts it up while the module loads.
 */
let lastId = 1000

interface Node {
  id: number
  tagName: string
  sortNo: number
  children: Node[]
}

/**
 * `map` hands over the position as second argument, so siblings are numbered from 0 at every
 * level.
 */
const nodeOf = (branch: Branch | string, sortNo: number): Node => {
  const [tagName, ...children] = typeof branch === 'string' ? [branch] : branch
  // The id is taken before the children are built, so a parent comes before its children: 行业 is
  // 1001, 材料 1002 and 铝型材 1003.
  return { id: ++lastId, tagName, sortNo, children: children.map(nodeOf) }
}
/**
 * Ids follow from the order of the table. They are equal after each start, but a tag inserted in
 * the middle shifts all those behind it.
 */
const TAGS = TREE.map(nodeOf)
const leavesOf = (nodes: Node[]): Node[] => nodes.flatMap(node => (node.children.length ? leavesOf(node.children) : [node]))
/**
 * The name must occur as a leaf in the table; an unknown one would throw here.
 */
const idOf = (name: string) => leavesOf(TAGS).find(({ tagName }) => tagName === name)!.id

const ownTags = perAccount(account => ({
  ids: account === demoAccount ? ['新材料', '供应链', '出海'].map(idOf) : [],
}))

/** Whom somebody wants to meet. */
const wishOf = perAccount(() => ({ socialDirection: 'UP', genderPreference: 'UNLIMITED', tagIds: [] as number[] }))

const DIRECTIONS = ['UP', 'SAME', 'DOWN'].map(value => ({ value, label: value, description: '' }))
const GENDERS = Object.entries({ UNLIMITED: '不限', MALE: '男', FEMALE: '女' }).map(([value, label]) => ({ value, label }))

/** Each category of a wish also lets the user have none. */
const WISHES = TAGS.map(group => ({
  ...group,
  children: group.children.map(category => ({
    ...category,
    children: [{ id: -category.id, tagName: '不限', sortNo: -1, children: [] }, ...category.children],
  })),
}))

/**
 * Only leaves of the plain tree pass. Ids of groups and categories fail, and so do the negative
 * ids of the 不限 entries, which exist only in the tree for wishes. An empty list passes and means
 * no tags.
 */
const areTags = (ids: unknown): ids is number[] =>
  Array.isArray(ids) && ids.every(id => leavesOf(TAGS).some(leaf => leaf.id === id))

export default {
  signedIn: new Hono<Env>()
    .get('/client/mine/social/tag/tree', c => {
      const { ids } = ownTags(c.var.account)
      // Copies each node instead of marking it, since the tree is shared by all accounts. Only
      // leaf ids are ever saved, so groups and categories come out as not selected.
      const marked = (node: Node): object => ({ ...node, selected: ids.includes(node.id), children: node.children.map(marked) })
      return c.json(ok(TAGS.map(marked)))
    })
    .post('/client/mine/social/tag/save', async c => {
      const { tagIds } = await c.req.json()
      if (!areTags(tagIds)) return c.json(refuse('标签不存在'))
      // The new list replaces the old one, so tags left out of the request are dropped.
      ownTags(c.var.account).ids = tagIds
      return c.json(ok())
    })
    .get('/client/social/profile/filter/setting', c => {
      const wish = wishOf(c.var.account)
      return c.json(
        ok({
          currentMember: { levelCode: c.var.account === demoAccount ? 'V3' : 'V1' },
          socialDirectionOptions: DIRECTIONS,
          genderPreferenceOptions: GENDERS,
          selectedSocialDirection: wish.socialDirection,
          selectedGenderPreference: wish.genderPreference,
          selectedTagIds: wish.tagIds,
          tagTree: WISHES,
        }),
      )
    })
    .post('/client/social/profile/filter/save', async c => {
      const { socialDirection, genderPreference, tagIds } = await c.req.json()
      // Compares without converting, so only the exact texts on offer are accepted.
      const isOffered = (choices: { value: string }[], value: unknown) => choices.some(choice => choice.value === value)
      if (!isOffered(DIRECTIONS, socialDirection) || !isOffered(GENDERS, genderPreference) || !areTags(tagIds))
        return c.json(refuse('匹配偏好有误'))
      // Written only after all three fields have passed, so a refused request leaves the earlier
      // wish whole.
      Object.assign(wishOf(c.var.account), { socialDirection, genderPreference, tagIds })
      return c.json(ok())
    }),
} satisfies Family
