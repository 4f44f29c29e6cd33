/*
 * Keeps two lists per account: what it may act as, and the titles it claims at organisations.
 * Routes change both in place, and other modules read them through the exported functions. A
 * claimed title is created unverified, and sending it in for review requires a real-name record.
 * No timer settles a review: the verdict is applied when the items are next read through
 * identityItemsOf.
 */
import { Hono } from 'hono'
import { textOf } from '@/core/answer'
import { ok, refuse, type Call, type Env, type Family } from '../server'
import { accountOfPhone, DAY, demoAccount, isLikeDemo, perAccount, timeText, type Account } from '../world'
import { realNameOf } from './realName'

/** Companies that come onto the platform later get ids from here on. */
export const FIRST_NEW_ID = 80_000
/** What is wrong with the papers of a company that was turned down. */
export const REJECT_REASON = '营业执照与企业名称不一致'

/**
 * The person's entry uses the account's id and companies have ids of their own, so look an entry
 * up by type and id together. Exactly one entry of a list should be in use at a time.
 */
export interface Identity {
  identityId: number
  identityType: 'PERSON' | 'COMPANY'
  identityName: string
  /**
   * May be empty, as for company 70002; readers then need to fall back on identityName.
   */
  mainTitle: string
  subTitle: string
  avatar: string
  /** 0 marks the identity in use. */
  currentSelected: 0 | 1
  verifyStatus: string
  /** Its membership, if it has one. */
  packageId?: string
  memberName?: string
  memberTime?: string
  enterpriseName?: string
  enterpriseEsId?: string
}

/** What the account may act as: itself, and the companies that it belongs to. */
export const identitiesOf = perAccount((account: Account): Identity[] => {
  // Name and avatar are copied here, so a later change to the account has to be written to this
  // entry as well.
  const person: Identity = {
    identityId: account.id,
    identityType: 'PERSON',
    identityName: account.name,
    mainTitle: account.name,
    subTitle: '',
    avatar: account.avatar,
    currentSelected: 0,
    verifyStatus: '已认证',
  }
  if (!isLikeDemo(account)) return [person]
  // Starts from the person's entry, so the companies take over its verified status; they begin as
  // not in use, since the person is.
  const company = { ...person, identityType: 'COMPANY', avatar: '', currentSelected: 1 } as const
  return [
    {
      ...person,
      subTitle: '北程科技 · 联合创始人',
      packageId: '41',
      memberName: '新锐会员',
      memberTime: timeText(Date.now() + 86 * DAY).slice(0, 10),
    },
    {
      ...company,
      identityId: 70001,
      identityName: '北程科技',
      mainTitle: '北程科技（杭州）有限公司',
      subTitle: '管理员',
      enterpriseName: '北程科技（杭州）有限公司',
    },
    {
      ...company,
      identityId: 70002,
      identityName: '长三角先进材料产业创新联合体有限公司',
      mainTitle: '',
      subTitle: '',
      enterpriseName: '长三角先进材料产业创新联合体有限公司',
    },
  ]
})

interface DictNode {
  id: string
  nodeName: string
  /** 0: a group, of whose children one is chosen. */
  selectableFlag: 0 | 1
  children: DictNode[]
}

/**
 * Arguments are evaluated before the call, so children are numbered before their parent: the nine
 * company titles get 1 to 9 and their group gets 10. Adding a title anywhere but at the end shifts
 * the ids after it.
 */
let nextId = 1
const node = (nodeName: string, children: DictNode[] = [], selectableFlag: 0 | 1 = 1): DictNode => ({
  id: String(nextId++),
  nodeName,
  selectableFlag,
  children,
})
/**
 * The wrapping arrow matters: passing node straight to map would hand it the index as its
 * children.
 */
const choices = (...names: string[]): DictNode[] => names.map(name => node(name))

/** Which kinds of people there are, and under which titles. */
const ROLES = [
  node(
    '企业法人、股东、实控人、高管、员工',
    choices(
      '董事长',
      '董事',
      '监事',
      '总经理（CEO）',
      '副总经理（CTO、CFO、COO）',
      '总监（副总监）',
      '部门主管',
      '助理（专员）',
      '员工（实习生）',
    ),
  ),
  node('公务员、事业单位人员', [
    node('行政级别', choices('部级', '司局级', '处级', '科级'), 0),
    node('职称', choices('正高级', '副高级', '中级', '初级'), 0),
  ]),
  node('学生、自由职业者', choices('学生', '自由职业者')),
  node('其他'),
]

/**
 * An entry without children is its own leaf, so '其他' counts as a title although it sits at the top
 * level. Groups never appear in the result.
 */
const leavesOf = (entry: DictNode): DictNode[] => (entry.children.length ? entry.children.flatMap(leavesOf) : [entry])
const titles = () => ROLES.flatMap(leavesOf)

interface IdentityItem {
  id: number
  personIdentityItemId: number
  /**
   * The id of the title in the ROLES tree, or 0 if the tree has no such title.
   */
  personIdentityDictId: number
  organizationName: string
  identityName: string
  position: string
  verifyStatus: string
  /** 0 shows it to others. */
  displayFlag: 0 | 1
  /** When its proof came in, while somebody looks at it. */
  sentAt?: number
}

let nextItem = 8001
/**
 * Both ids get the same number, because the counter moves on only after the second one has read
 * it. The title is looked up by its exact name: '董事' gets dictionary id 2, while '企业高管' isn't in
 * the tree and gets 0.
 */
export const item = (
  identityName: string,
  organizationName: string,
  verifyStatus: string,
  displayFlag: 0 | 1 = 1,
): IdentityItem => ({
  id: nextItem,
  personIdentityItemId: nextItem++,
  personIdentityDictId: Number(titles().find(({ nodeName }) => nodeName === identityName)?.id ?? 0),
  organizationName,
  identityName,
  position: identityName,
  verifyStatus,
  displayFlag,
})

/** What somebody is, and where. */
export const itemsOf = perAccount((account: Account): IdentityItem[] =>
  account === demoAccount
    ? [
        item('总经理（CEO）', '北程科技（杭州）有限公司', '已认证', 0),
        item('董事', '长三角先进材料产业创新联合体有限公司', '已认证'),
        item('自由职业者', '工业设计', '未认证'),
        item('企业高管', '杭州拾器科技有限公司', '已驳回'),
      ]
    : [],
)

const REVIEW_MS = 4000

/** An organisation with “驳回” in its name is turned down. */
function review(items: readonly IdentityItem[]): void {
  for (const entry of items) {
    // Entries without a sending time aren't waiting for anything. At exactly 4000 ms the verdict
    // is due.
    if (!entry.sentAt || Date.now() - entry.sentAt < REVIEW_MS) continue
    entry.verifyStatus = entry.organizationName.includes('驳回') ? '已驳回' : '已认证'
    // Cleared so that the verdict falls only once; otherwise a later change of the organisation's
    // name would be judged without being sent in again.
    entry.sentAt = undefined
  }
}

/** The account's identities as they stand now. */
export function identityItemsOf(account: Account): readonly IdentityItem[] {
  // Use this rather than itemsOf wherever the status matters, since itemsOf alone leaves due
  // reviews unsettled.
  const items = itemsOf(account)
  review(items)
  return items
}

/** One of the signed-in user's own, as the request names it. */
async function itemIn(c: Call): Promise<{ found?: IdentityItem; body: Partial<IdentityItem> & { files?: unknown } }> {
  // Searches only the account's own items, so somebody else's id finds nothing. The body is handed
  // back too because the callers need its other fields.
  const body = await c.req.json<Partial<IdentityItem>>()
  return { body, found: itemsOf(c.var.account).find(entry => entry.personIdentityItemId === body.personIdentityItemId) }
}
const UNKNOWN = refuse('身份不存在')

export default {
  /** Whatever somebody has sent to be reviewed is looked at now. */
  open: new Hono().post('/control/review', async c => {
    const account = accountOfPhone((await c.req.json<{ phone: string }>()).phone)
    if (!account) return c.json(refuse('账号不存在'))
    // Any long-past time makes the review due at the next read. It can't be 0, which review would
    // take for "not sent".
    for (const entry of itemsOf(account)) if (entry.sentAt) entry.sentAt = 1
    return c.json(ok())
  }),
  signedIn: new Hono<Env>()
    .get('/client/account/identity/list', c => c.json(ok(identitiesOf(c.var.account))))
    .post('/client/account/identity/switch', async c => {
      const { identityType, identityId } = await c.req.json<Partial<Identity>>()
      const identities = identitiesOf(c.var.account)
      const chosen = identities.find(entry => entry.identityType === identityType && entry.identityId === identityId)
      if (!chosen) return c.json(refuse('该身份不属于当前账号'))
      // Sets every entry, not just the chosen one, so that exactly one stays in use.
      for (const entry of identities) entry.currentSelected = entry === chosen ? 0 : 1
      return c.json(ok())
    })
    .get('/client/mine/identity/item/list', c => c.json(ok({ itypelist: identityItemsOf(c.var.account) })))
    .post('/client/mine/identity/item/display/set', async c => {
      const { found, body } = await itemIn(c)
      if (!found) return c.json(UNKNOWN)
      // Without a flag in the request this is a toggle: 0 becomes 1 and 1 becomes 0.
      const displayFlag = body.displayFlag ?? (found.displayFlag ? 0 : 1)
      if (displayFlag === 0 && found.verifyStatus !== '已认证') return c.json(refuse('认证通过后才能对外展示'))
      // At most one item is shown to others, so all are hidden first, and the chosen one gets its
      // flag afterwards.
      if (displayFlag === 0) for (const entry of itemsOf(c.var.account)) entry.displayFlag = 1
      found.displayFlag = displayFlag
      return c.json(ok())
    })
    .post('/client/personal/guide/identity/select', async c => {
      const { personIdentityDictId, organizationName } = await c.req.json<Partial<IdentityItem>>()
      // Only leaves are searched, so the id of a group, such as 10, is refused.
      const title = titles().find(({ id }) => Number(id) === personIdentityDictId)
      if (!title || !textOf(organizationName)) return c.json(refuse('请选择身份并填写机构名称'))
      const created = item(title.nodeName, textOf(organizationName), '未认证')
      itemsOf(c.var.account).push(created)
      return c.json(ok({ personIdentityItemId: created.personIdentityItemId }))
    })
    .post('/client/account/identityselection', async c => {
      const { identityType, organizationName, position } = await c.req.parseBody<Record<string, string>>()
      if (!identityType) return c.json(refuse('请选择身份'))
      // The title isn't restricted to the tree here; one that it lacks is kept under dictionary id
      // 0.
      const created = item(position || identityType, organizationName || '个人', '未认证')
      itemsOf(c.var.account).push(created)
      return c.json(ok(created.personIdentityItemId))
    })
    .post('/client/personal/guide/identity/rejected/update', async c => {
      const { found, body } = await itemIn(c)
      if (!found) return c.json(UNKNOWN)
      if (found.verifyStatus !== '已驳回') return c.json(refuse('只能修改被驳回的身份'))
      // Only the name changes. The item stays rejected until it is sent in through the verify
      // route.
      found.organizationName = textOf(body.organizationName)
      return c.json(ok())
    })
    .post('/client/personal/guide/verify/submit', async c => {
      const { found, body } = await itemIn(c)
      if (!realNameOf(c.var.account).record) return c.json(refuse('请先完成实名认证后再提交身份认证'))
      if (!found) return c.json(UNKNOWN)
      // Leaves the unverified and the rejected items, which may both be sent in.
      if (['已认证', '审核中'].includes(found.verifyStatus)) return c.json(refuse('该身份无需重复认证'))
      found.organizationName = textOf(body.organizationName, found.organizationName)
      found.identityName = textOf(body.identityName, found.identityName)
      // Status and time have to be set together: the status is what the user sees, the time is
      // what review acts on.
      Object.assign(found, { verifyStatus: '审核中', sentAt: Date.now() })
      return c.json(ok())
    })
    .get('/client/personal/guide/identity/dict/tree', c => c.json(ok(ROLES))),
} satisfies Family
