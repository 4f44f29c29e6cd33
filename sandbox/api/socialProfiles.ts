/*
 * Shows people to each other as social profiles: one card at a time, as a filtered list, or in
 * detail. A profile is laid in three layers, where later ones win: sample values derived from the
 * account id, then what the person has written, then their friendship with the reader. The derived
 * values depend on the id, so they stay the same from call to call. Cards and list leave out the
 * reader and fresh accounts; the cards also skip friends.
 */
import { Hono } from 'hono'
import { memberOf } from '../chat/members'
import { ok, refuse, type Env, type Family } from '../server'
import { accounts, withAddresses, type Account } from '../world'
import { identityStateOf, socialProfileOf } from './mineSocialProfile'

/**
 * Asks only the first account's friend set, so the order of the arguments matters.
 */
const areFriends = (one: Account, other: Account) => memberOf(one).friends.has(memberOf(other))

/** Whom the network suggests to somebody, in its order. */
const suggestedTo = (reader: Account) =>
  accounts.filter(account => !account.fresh && account !== reader && !areFriends(reader, account))

/** How well somebody keeps their word, and how much they can do. */
export const scoresOf = ({ id }: Pick<Account, 'id'>) => ({
  reputationValue: 3.4 + (id % 8) / 5,
  strengthValue: 60 + ((id * 7) % 40),
})

const PHOTOS = ['profiles.webp', 'cups.webp', 'copper.webp', 'samples.webp'].map(name => `/static/items/${name}`)

/** What somebody has written of themselves. */
function writtenBy(account: Account) {
  // Deeds and news are stored under shorter names than the answer uses, so they are renamed here.
  const { bio, photoList, deed: deedList, news: newsReportList, ...rest } = socialProfileOf(account)
  const { birthPlace, graduationSchool, occupation } = rest
  const written = { bio, photoList, deedList, newsReportList, birthPlace, graduationSchool, occupation }
  // Texts and lists both have a length, so one test drops whatever is empty. Without it, an empty
  // field would overwrite the sample value that `profileOf` puts underneath.
  return Object.fromEntries(Object.entries(written).filter(([, value]) => value.length))
}

const profileOf = (account: Account, reader: Account) => {
  // Chooses both the photos and where the tags begin. Account 6 gives 2: the third and fourth
  // photo, and the tags from 长三角 on. At 3 the second photo wraps round to the first.
  const place = account.id % PHOTOS.length
  // An account whose id is not a multiple of 3 counts as verified; the others need an identity
  // status of 2. The written fields must stay below the sample ones, or they would have no effect.
  return {
    clientAccountId: account.id,
    userName: account.phone,
    nickName: account.name,
    realName: account.name,
    avatarUrl: account.avatar,
    identityName: memberOf(account).position,
    organizationName: account.company,
    mainPhotoUrl: PHOTOS[place],
    photoList: [PHOTOS[place], PHOTOS[(place + 1) % PHOTOS.length]],
    identityVerified: account.id % 3 > 0 || identityStateOf(account).identityVerifyStatus === 2,
    ...scoresOf(account),
    gender: account.id % 2 ? '男' : '女',
    age: 30 + (account.id % 25),
    tagList: ['新材料', '供应链', '长三角', '出海', '精益生产', '会展']
      .slice(place)
      .map((tagName, i) => ({ id: i + 1, tagName })),
    bio: `在${account.company || '制造业'}工作多年，愿意结识踏实做事的人。`,
    deedList: [{ title: '牵头完成华东仓改造', company: account.company, time: '2024' }, '入选年度供应链新锐'],
    newsReportList: [],
    occupation: '企业管理',
    ...writtenBy(account),
    ...(areFriends(reader, account)
      ? { friendRelationStatus: 'FRIEND', friendRelationStatusName: '已是好友' }
      : { friendRelationStatus: 'NONE', friendRelationStatusName: '加好友' }),
  }
}

/** Callers know people by either id. */
const accountOf = (wanted?: string) => accounts.find(({ id, phone }) => [String(id), phone].includes(wanted ?? ''))

export default {
  signedIn: new Hono<Env>()
    .get('/client/social/profile/score', c => {
      const account = accountOf(c.req.query('id'))
      // Account 10, for example, has a reputation of 3.4 + 2 / 5 = 3.8 and a strength of 60 + 70 %
      // 40 = 90.
      return c.json(account ? ok(scoresOf(account)) : refuse('用户不存在'))
    })
    .get('/client/social/profile/card', c => {
      const people = suggestedTo(c.var.account)
      // Gives -1 when no current card is named or that person is no longer suggested, for instance
      // after becoming a friend; the next card is then the first one. After the last card there is
      // no next, and the answer is null.
      const before = people.findIndex(({ id }) => String(id) === c.req.query('currentClientAccountId'))
      const next = people[before + 1]
      return c.json(withAddresses(ok(next ? profileOf(next, c.var.account) : null)))
    })
    .get('/client/social/profile/discover/list', c => {
      const { filter, pageNum, pageSize } = c.req.query()
      // Profiles are built before filtering because `identityVerified` exists only on them. 'all'
      // keeps everybody and 'verified' the verified; any other value, or none, keeps the
      // unverified.
      const found = accounts
        .filter(account => !account.fresh && account !== c.var.account)
        .map(account => profileOf(account, c.var.account))
        .filter(({ identityVerified }) => filter === 'all' || identityVerified === (filter === 'verified'))
      // Page 2 with 10 a page ends at 20 and shows positions 10 to 19; more follow only if over 20
      // were found.
      const end = Number(pageNum) * Number(pageSize)
      const list = found.slice(end - Number(pageSize), end)
      return c.json(withAddresses(ok({ list, hasMore: end < found.length, pageNum: Number(pageNum) })))
    })
    .get('/client/social/profile/detail', c => {
      const account = accountOf(c.req.query('targetClientAccountId'))
      // Unlike the cards and the list, this also finds friends, fresh accounts and the reader.
      return c.json(account ? withAddresses(ok(profileOf(account, c.var.account))) : refuse('用户不存在'))
    }),
} satisfies Family
