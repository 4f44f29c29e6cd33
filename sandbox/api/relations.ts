/*
 * Keeps four sets of accounts for each user and serves the calls that list them and take people
 * out. The handlers are built by small factories that get the name of a set, so one piece of code
 * serves several routes. The sets hold the account objects themselves, which is why ids from a
 * request are first matched to members. `block` is the way for other modules to add somebody.
 */
import { Hono } from 'hono'
import { memberOf } from '../chat/members'
import { people, personNamed } from '../people'
import { ok, pageOf, refuse, type Call, type Env, type Family } from '../server'
import { demoAccount, perAccount, withAddresses, type Account } from '../world'

const named = (...names: string[]) => names.map(name => personNamed(name).account)

/** Whom somebody has put where; everybody but the ready account begins alone. */
const listsOf = perAccount((account: Account) => {
  // The demo account follows the people at positions 1 to 24; the slice leaves out the first
  // person and stops before 25.
  const isDemo = account === demoAccount
  return {
    chatOnly: new Set(isDemo ? named('韩嘉树', '邓雅文', '魏子淳') : []),
    blocked: new Set(isDemo ? named('卢广进') : []),
    follows: new Set(isDemo ? people.slice(1, 25).map(member => member.account) : []),
    fans: new Set(isDemo ? named('周明远', '陈静', '宋怀瑾', '程亦航', '长三角先进材料产业创新联合体秘书处 王思远') : []),
  }
})
/**
 * A block is written twice, once as an account in the list served here and once as a chat member,
 * because the two modules know people by different objects.
 */
export function block(account: Account, other: Account): void {
  listsOf(account).blocked.add(other)
  memberOf(account).blocked.add(memberOf(other))
}

type List = keyof ReturnType<typeof listsOf>

/**
 * Empty parts are dropped before joining, so the dot appears only when both company and position
 * are known.
 */
const workOf = (account: Account) => [account.company, memberOf(account).position].filter(Boolean).join(' · ')

/**
 * The strength shown is derived from the id and lies between 60 and 99: account 57 gets 60 + 17 =
 * 77.
 */
const all = (list: List) => (c: Call) =>
  c.json(
    withAddresses(
      ok(
        [...listsOf(c.var.account)[list]].map(account => ({
          friendAccountId: account.id,
          nickName: account.name,
          avatarUrl: account.avatar,
          strengthTotal: 60 + (account.id % 40),
          reputationTotal: 4.6,
          industries: [memberOf(account).position].filter(Boolean),
        })),
      ),
    ),
  )

/** Takes a list of account ids. */
const removeAll = (list: List) => async (c: Call) => {
  const ids = await c.req.json<unknown>()
  // The body must be a bare array of whole numbers; one wrong entry refuses the whole request
  // before anything is removed. An empty array passes and removes nothing.
  if (!Array.isArray(ids) || !ids.every(Number.isInteger)) return c.json(refuse('参数错误'))
  const accounts = listsOf(c.var.account)[list]
  // A Set may lose entries while it is being walked: those not yet visited still come up. Ids that
  // are not in the set are ignored.
  for (const account of accounts) if (ids.includes(account.id)) accounts.delete(account)
  return c.json(ok())
}

const page = (list: 'follows' | 'fans') => (c: Call) => {
  const { pageNum, pageSize } = c.req.query()
  const accounts = [...listsOf(c.var.account)[list]]
  // Fans carry their id as `fanId`, followed people as `userId`. The two counts are worked out
  // from the id: account 40 shows 3 follows and 280 % 260 = 20 fans.
  const dataList = pageOf(accounts, pageNum, pageSize).map(account => ({
    [list === 'fans' ? 'fanId' : 'userId']: account.id,
    nickName: account.name,
    avatarUrl: account.avatar,
    identityName: workOf(account),
    followCount: account.id % 37,
    fanCount: (account.id * 7) % 260,
  }))
  return c.json(withAddresses(ok({ dataList, dataNumber: accounts.length })))
}

const removeOne = (list: 'follows' | 'fans') => (c: Call) => {
  const accounts = listsOf(c.var.account)[list]
  // A Set cannot be searched by id, so a copy is searched for the account object that `delete`
  // needs.
  const found = [...accounts].find(({ id }) => String(id) === c.req.param('id'))
  return c.json(found && accounts.delete(found) ? ok() : refuse('用户不存在'))
}

export default {
  signedIn: new Hono<Env>()
    .get('/client/my/getChat', all('chatOnly'))
    .post('/client/my/getChat/delete', removeAll('chatOnly'))
    .get('/client/my/getBlacklist', all('blocked'))
    .delete('/client/my/getBlacklist/delete', removeAll('blocked'))
    .get('/client/my/follows', page('follows'))
    .delete('/client/my/unfollow/:id', removeOne('follows'))
    .get('/client/my/listFans', page('fans'))
    .delete('/client/my/removeFan/:id', removeOne('fans')),
} satisfies Family
