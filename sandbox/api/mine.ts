import { Hono } from 'hono'
import { ok, type Env, type Family } from '../server'
import { demoAccount } from '../world'
import { identitiesOf } from './identity'

/** Where a friend registers with the account's invitation code. */
const REGISTRATION_PAGE = '/#/packageAuth/register/register'

export default {
  signedIn: new Hono<Env>().get('/client/mine/summary', c => {
    const { account } = c.var
    const identity = identitiesOf(account).find(({ currentSelected }) => currentSelected === 0)
    const origin = c.req.header('origin') ?? new URL(c.req.url).origin
    return c.json(
      ok({
        name: account.name,
        avatarUrl: identity?.avatar || account.avatar,
        identityName: identity?.identityName,
        identityType: identity?.identityType,
        organizationName: identity?.identityType === 'COMPANY' ? identity.mainTitle || identity.identityName : '',
        invitationCode: account.invitationCode,
        invitationUrl: `${origin}${REGISTRATION_PAGE}?invitationCode=${account.invitationCode}&clientAccountId=${account.id}`,
        personIdentityTag: account === demoAccount ? { tagName: '新材料' } : null,
        memberLevel: account === demoAccount ? '高级会员(个人)' : '',
        username: account.phone,
        needSelectIdentity: !identity,
      }),
    )
  }),
} satisfies Family
