import { switchRole } from '@/api/recruitment'
import { getClientInfo } from '@/core/account'
import { fieldsOf, firstOf, numberOf, textOf } from '@/core/answer'
import { AskerGone } from '@/core/asker'
import { appEvents } from '@/core/events'
import { orDoneUnheard } from '@/core/orDone'
import { ownKey, session } from '@/core/session'
import { storage } from '@/platform/storage'

/** What the user is to the recruiting service: one who looks for work, or one who hires. */
export type RecruitRole = 'seeker' | 'recruiter'

const CODES = { seeker: '0', recruiter: '1' }

/** Undefined before they have chosen. */
export function recruitRole(): RecruitRole | undefined {
  const info = fieldsOf(storage.get('clientInfo'))
  const told = [info, fieldsOf(info.data), fieldsOf(info.clientInfo)].map(({ zhaopinrole }) => zhaopinrole)
  return (['seeker', 'recruiter'] as const)[numberOf(firstOf(storage.get('zhaopinrole'), ...told), -1)]
}

/** The key outlives the sign-in answer, which goes on telling the role of before. */
function keepRole(role: unknown) {
  storage.set('zhaopinrole', role)
  appEvents.emit('talentRoleUpdated')
}

/** Rejects when the server refuses; the user has been told then. */
export async function switchRecruitRole(role: RecruitRole): Promise<void> {
  const isSwitched = async () => textOf(fieldsOf(await getClientInfo()).zhaopinrole) === CODES[role]
  await orDoneUnheard(switchRole(session.clientId, role === 'recruiter' ? 'BOSS' : 'DEFAULT'), isSwitched)
  const { zhaopinrole, zhaopintoken } = fieldsOf(await getClientInfo())
  if (textOf(zhaopintoken)) storage.set('zhaopintoken', textOf(zhaopintoken))
  keepRole(textOf(zhaopinrole) || CODES[role])
}

/** A newcomer's wish to hire waits here until they have proved who they are, or have put that off. */
const pendingKey = () => ownKey('talentRecruitPendingSwitchRole_v1')
export const wishToRecruit = (): boolean => storage.set(pendingKey(), 'talent')

/** Makes the wish true, for whoever has not chosen otherwise meanwhile. Never rejects. */
export async function applyPendingRecruitRole(): Promise<void> {
  const isWished = storage.get(pendingKey()) && !recruitRole()
  storage.remove(pendingKey())
  const keep = (failure: unknown) => failure instanceof AskerGone || keepRole(CODES.recruiter)
  if (isWished) await switchRecruitRole('recruiter').catch(keep)
}
