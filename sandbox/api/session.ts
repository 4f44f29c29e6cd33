/*
 * Answers the two calls the app makes on starting: whether an update exists, asked without signing
 * in, and who the user is. The second gathers balance, report rights, token quota and recruiting
 * role from their modules and stores nothing.
 */
import { Hono } from 'hono'
import { quotaOf } from '../quota'
import { reportRights } from '../orders'
import { ok, type Env, type Family } from '../server'
import { balanceOf } from '../wallet'
import { demoAccount } from '../world'
import { recruitRoleOf } from './recruitment'

/** What every start of the app asks. */
export default {
  open: new Hono().get('/client/login/isupdate', c => c.json({ code: 200, isupdate: '0', url: '' })),
  signedIn: new Hono<Env>().get('/client/login/clientInfo', c => {
    const { account } = c.var
    const { id, name, avatar } = account
    const { basic, premium } = reportRights(account)
    const privileges = { memberPrivileges00: balanceOf(account), memberPrivileges01: basic, memberPrivileges02: premium }
    // `isdev` is 0 for the demo account alone.
    return c.json(
      ok(
        { clientAccountId: id, nickName: name, avatar, ...privileges },
        { isdev: account === demoAccount ? 0 : 1, queryToken: quotaOf(account), ...recruitRoleOf(account) },
      ),
    )
  }),
} satisfies Family
