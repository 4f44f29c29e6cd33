/*
 * Answers the signed-in account's summary by joining the account itself, the identity it has
 * selected and the link from invitations.ts. The identity's picture goes before the account's, and
 * an organization name is given only for a COMPANY identity.
 */
import { Hono } from 'hono'
import { ok, type Env, type Family } from '../server'
import { demoAccount } from '../world'
import { identitiesOf } from './identity'
import { invitationUrlOf } from './invitations'

export default {
  signedIn: new Hono<Env>().get('/client/mine/summary', c => {
    const { account } = c.var
    // A currentSelected of 0 marks the identity in use. Without one, the picture falls back to the
    // account's and needSelectIdentity is true.
    const identity = identitiesOf(account).find(({ currentSelected }) => currentSelected === 0)
    return c.json(
      ok({
        name: account.name,
        avatarUrl: identity?.avatar || account.avatar,
        identityName: identity?.identityName,
        identityType: identity?.identityType,
        organizationName: identity?.identityType === 'COMPANY' ? identity.mainTitle || identity.identityName : '',
        invitationCode: account.invitationCode,
        invitationUrl: invitationUrlOf(account),
        personIdentityTag: account === demoAccount ? { tagName: '新材料' } : null,
        memberLevel: identity?.memberName ?? '',
        username: account.phone,
        needSelectIdentity: !identity,
      }),
    )
  }),
} satisfies Family
