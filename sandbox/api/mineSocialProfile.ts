import { Hono } from 'hono'
import { textOf, type Fields } from '@/core/answer'
import { ok, refuse, type Env, type Family } from '../server'
import { demoAccount, perAccount, withAddresses, type Account } from '../world'
import { humanOf } from './digitalHuman'
import { identityItemsOf } from './identity'
import { realNameOf } from './realName'

const REVIEW_MS = 60_000

/** What an account shows to the elite network, beside what is known of it elsewhere. */
export const socialProfileOf = perAccount(account => {
  const isKnown = account === demoAccount
  return {
    digitalHumanKnowledgeWork: isKnown ? '北程科技做制造业的供应链数据，我负责产品和客户。' : '',
    bio: isKnown ? '做了十二年供应链，愿意和踏实做事的人长期合作。' : '',
    profileVisible: 0,
    showRealName: 1,
    openDigitalHumanChat: isKnown ? 0 : 1,
    photoList: (isKnown ? ['profiles', 'samples'] : []).map((name, i) => ({
      fileUrl: `/static/items/${name}.webp`,
      fileType: 'image',
      isMain: i ? 1 : 0,
    })),
    birthPlace: isKnown ? '浙江绍兴' : '',
    graduationSchool: isKnown ? '浙江大学' : '',
    occupation: isKnown ? '企业管理' : '',
    deed: (isKnown ? ['牵头完成华东仓数字化改造', '入选年度供应链新锐'] : []).map(content => ({ content })),
    news: (isKnown ? ['接受《长三角制造》专访'] : []).map(content => ({ content })),
    /** When the last review began; its end is a minute away. */
    reviewedAt: isKnown ? Date.now() - REVIEW_MS : 0,
  }
})

const PLAIN_FIELDS = ['bio', 'profileVisible', 'showRealName', 'openDigitalHumanChat', 'photoList'] as const
const FACTS = ['birthPlace', 'graduationSchool', 'occupation'] as const

const pick = (body: Fields, fields: readonly string[]) =>
  Object.fromEntries(fields.filter(field => body[field] !== undefined).map(field => [field, body[field]]))

const reviewOf = (reviewedAt: number) => {
  if (!reviewedAt) return { reviewStatus: 0, reviewStatusName: '未提交' }
  return Date.now() - reviewedAt < REVIEW_MS
    ? { reviewStatus: 1, reviewStatusName: '审核中' }
    : { reviewStatus: 2, reviewStatusName: '已通过' }
}

const IDENTITY = { 未认证: 0, 审核中: 1, 已认证: 2 }

/** How far somebody has proved what they are: the furthest counts. */
export function identityStateOf(account: Account) {
  const items = identityItemsOf(account)
  const proved = items.find(({ verifyStatus }) => verifyStatus === '已认证')
  const states = items.map(({ verifyStatus }) => IDENTITY[verifyStatus as keyof typeof IDENTITY] ?? 0)
  return { identityVerifyStatus: Math.max(0, ...states), identityTag: proved?.identityName ?? '' }
}

export default {
  signedIn: new Hono<Env>()
    .get('/client/mine/social/profile/detail', c => {
      const { account } = c.var
      const { deed, news, reviewedAt, ...profile } = socialProfileOf(account)
      return c.json(
        withAddresses(
          ok({
            ...profile,
            ...reviewOf(reviewedAt),
            ...identityStateOf(account),
            clientAccountId: account.id,
            hasDigitalHuman: humanOf(account).record ? 1 : 0,
            nickName: account.name,
            realName: realNameOf(account).record?.realName ?? '',
            avatarUrl: account.avatar,
            deedList: deed,
            newsReportList: news,
          }),
        ),
      )
    })
    .post('/client/mine/social/profile/save', async c => {
      const body = await c.req.json<Fields>()
      if (textOf(body.bio).length > 500) return c.json(refuse('个人简介不能超过500字'))
      Object.assign(socialProfileOf(c.var.account), pick(body, PLAIN_FIELDS))
      return c.json(ok())
    })
    .post('/client/mine/social/profile/audit-info/save', async c => {
      Object.assign(socialProfileOf(c.var.account), pick(await c.req.json<Fields>(), FACTS))
      return c.json(ok())
    })
    .post('/client/mine/social/profile/review/submit', c => {
      const profile = socialProfileOf(c.var.account)
      if (identityStateOf(c.var.account).identityVerifyStatus !== 2) return c.json(refuse('请先完成身份认证'))
      if (reviewOf(profile.reviewedAt).reviewStatus === 1) return c.json(refuse('社交资料审核中，请勿重复提交'))
      profile.reviewedAt = Date.now()
      return c.json(ok())
    })
    .post('/client/mine/social/profile/:list{deed|news}/add', async c => {
      const { content } = await c.req.json<{ content?: { content: string }[] }>()
      if (!content?.length || !content.every(entry => textOf(entry.content))) return c.json(refuse('内容不能为空'))
      socialProfileOf(c.var.account)[c.req.param('list') as 'deed' | 'news'].push(...content)
      return c.json(ok())
    })
    .post('/client/mine/social/profile/:list{deed|news}/delete', async c => {
      const { index } = await c.req.json<{ index: number }>()
      const removed = socialProfileOf(c.var.account)[c.req.param('list') as 'deed' | 'news'].splice(index, 1)
      return c.json(removed.length ? ok() : refuse('内容不存在'))
    }),
} satisfies Family
