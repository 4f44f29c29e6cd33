import { Hono } from 'hono'
import { ok, refuse, type Env, type Family } from '../server'
import { DAY, demoAccount, perAccount, timeText, type Account } from '../world'

interface Identity {
  identityId: number
  identityType: 'PERSON' | 'COMPANY'
  identityName: string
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
}

/** What the account may act as: itself, and the companies that it belongs to. */
export const identitiesOf = perAccount((account: Account): Identity[] => {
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
  if (account !== demoAccount) return [person]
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

let nextId = 1
const node = (nodeName: string, children: DictNode[] = [], selectableFlag: 0 | 1 = 1): DictNode => ({
  id: String(nextId++),
  nodeName,
  selectableFlag,
  children,
})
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

export default {
  signedIn: new Hono<Env>()
    .get('/client/account/identity/list', c => c.json(ok(identitiesOf(c.var.account))))
    .post('/client/account/identity/switch', async c => {
      const { identityType, identityId } = await c.req.json<Partial<Identity>>()
      const identities = identitiesOf(c.var.account)
      const chosen = identities.find(entry => entry.identityType === identityType && entry.identityId === identityId)
      if (!chosen) return c.json(refuse('该身份不属于当前账号'))
      for (const entry of identities) entry.currentSelected = entry === chosen ? 0 : 1
      return c.json(ok())
    })
    .get('/client/mine/identity/item/list', c => c.json(ok({ itypelist: [] })))
    .get('/client/personal/guide/identity/dict/tree', c => c.json(ok(ROLES))),
} satisfies Family
