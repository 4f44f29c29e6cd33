import { session } from '@/core/session'

/** Tells the server who invites, whatever id the link carries so far. */
export function withAccountIdParam(link: string, accountId: string): string {
  if (!link || !accountId) return link
  const parameter = `clientAccountId=${encodeURIComponent(accountId)}`
  const known = /(?<=[?&])clientAccountId=[^&#]*/
  if (known.test(link)) return link.replace(known, () => parameter)
  if (!link.includes('?')) return `${link}?${parameter}`
  return /[?&]$/.test(link) ? link + parameter : `${link}&${parameter}`
}

/** What a user sends to friends; empty without a link, for nobody could follow it. */
export const invitationText = (link: string): string =>
  link &&
  /* sent */ `全民疯抢中!我已经拿到「商用智能体」金豆了！快来领取你的金豆吧!  ${withAccountIdParam(link, session.accountId)}`
