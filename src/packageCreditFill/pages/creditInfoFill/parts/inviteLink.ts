import { clientIsDevFlag, getClientInfo } from '@/core/account'
import { devWebOrigin, webOrigin } from '@/core/config'
import { pageUrl } from '@/platform/pages'
import { storage } from '@/platform/storage'

interface CreditFillInvite {
  qualificationCode: string
  /** Who invites. */
  userId: string
  esId: string
  /** May be empty, as may its code. */
  companyName: string
  creditCode: string
}

/** Where somebody else takes over the filling, in a browser. Accounts of developers invite to their own site. */
export async function buildCreditFillInviteLink({ companyName, creditCode, ...invite }: CreditFillInvite): Promise<string> {
  const isDev = clientIsDevFlag(await getClientInfo().catch(() => storage.get('clientInfo'))) === 0
  const page = pageUrl('/packageSettings/pages/inviteCertify/inviteCertify', {
    ...invite,
    companyName: companyName || undefined,
    creditCode: creditCode || undefined,
  })
  return `${isDev ? devWebOrigin : webOrigin}/#${page}`
}
