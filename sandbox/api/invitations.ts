/*
 * Serves an account's invitation in two ways: an open route draws the QR picture for a code, and
 * signed-in routes report the draws left and the friends who registered. Both build the link with
 * invitationUrlOf, so the picture and the summary lead to the same address. The counts and friends
 * come from drawChances, the per-account state that rewardRegistration in keyDraw.ts changes.
 */
import { Hono } from 'hono'
import { toBuffer } from 'qrcode'
import { ok, refuse, type Env, type Family } from '../server'
import { accounts, site, type Account } from '../world'
import { drawChances } from './keyDraw'

/**
 * The open route and the summary's qrCodeImageUrl share this path, so the address handed out is
 * the one that gets answered.
 */
const QR_PATH = '/client/invite/person/qr-code'

/** Where a friend registers with the account's invitation code. */
export const invitationUrlOf = ({ id, invitationCode }: Account): string =>
  `${site.origin}/#/packageAuth/register/register?invitationCode=${invitationCode}&clientAccountId=${id}`

export default {
  open: new Hono().get(`${QR_PATH}/:code`, async c => {
    const inviter = accounts.find(account => account.invitationCode === c.req.param('code'))
    if (!inviter) return c.json(refuse('邀请码无效', 404), 404)
    const picture = await toBuffer(invitationUrlOf(inviter), { width: 500, margin: 2 })
    return c.body(new Uint8Array(picture), 200, { 'Content-Type': 'image/png' })
  }),
  signedIn: new Hono<Env>()
    .get('/client/invite/person/draw-chance/summary', c => {
      const { account } = c.var
      // With two friends the granted count is 4, however many of those draws are spent; left is
      // what remains.
      const { left, friends } = drawChances(account)
      return c.json(
        ok({
          availableDrawCount: left,
          currentMonthGrantedDrawCount: friends.length * 2,
          invitationCode: account.invitationCode,
          invitationUrl: invitationUrlOf(account),
          qrCodeImageUrl: `${QR_PATH}/${account.invitationCode}`,
        }),
      )
    })
    .get('/client/invite/person/draw-chance/records', c =>
      c.json(
        ok(
          drawChances(c.var.account).friends.map(({ phone, time }, i) => ({
            inviteePersonIdentityId: `${time}${i}`,
            maskedPhone: phone.replace(/^(...).*(....)$/, '$1****$2'),
            effectiveTime: time,
          })),
        ),
      ),
    ),
} satisfies Family
