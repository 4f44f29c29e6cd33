/*
 * Keeps one real-name record per account in memory, and lets the signed-in user read it with their
 * profile or replace it. A submission is checked first and then stored whole, so a refused one
 * leaves the old record in place.
 */
import { Hono } from 'hono'
import { textOf } from '@/core/answer'
import { ok, refuse, type Env, type Family } from '../server'
import { demoAccount, perAccount, withAddresses } from '../world'

interface RealName {
  realName: string
  idNumber: string
  idType: string
}

/**
 * Accounts other than the demo one begin with null; spreading null adds nothing, so their profile
 * answer simply lacks the three fields.
 */
export const realNameOf = perAccount<{ record: RealName | null }>(account => ({
  record: account === demoAccount ? { realName: account.name, idNumber: '330106199003071427', idType: '身份证' } : null,
}))

/**
 * Six digits, a year from 1800 to 2099, month, day, three digits, then a digit or X.
 */
const ID_NUMBER = /^[1-9]\d{5}(18|19|20)\d{2}(0[1-9]|1[0-2])(0[1-9]|[12]\d|3[01])\d{3}[\dXx]$/

export default {
  signedIn: new Hono<Env>()
    .get('/client/my/getRealname', c => {
      const { id, name: nickName, avatar: avatarUrl } = c.var.account
      return c.json(withAddresses(ok({ id, clientAccountId: id, nickName, avatarUrl, ...realNameOf(c.var.account).record })))
    })
    .post('/client/mine/profile/realname/auth/submit', async c => {
      const { realName, idNumber, idType } = await c.req.json<Partial<RealName>>()
      if (!textOf(realName) || !ID_NUMBER.test(textOf(idNumber))) return c.json(refuse('姓名或证件号码有误'))
      realNameOf(c.var.account).record = {
        realName: textOf(realName),
        idNumber: textOf(idNumber),
        idType: textOf(idType) || '身份证',
      }
      return c.json(ok())
    }),
} satisfies Family
