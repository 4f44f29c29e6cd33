import { savePushClientId } from '@/api/account'
import { fieldsOf, isAnswered } from '@/core/answer'
import { buildAuthHeaders } from '@/core/request'
import { session } from '@/core/session'
import { onSessionStart } from '@/core/sessionLife'
import { storage } from '@/platform/storage'

/** Accounts that were signed out here while the server may still send their notifications, each with the session that can end that. */
const KEY = 'kept:notificationsToEnd'
const waiting = () => fieldsOf(storage.get(KEY)) as Record<string, Record<string, string>>

function forget(accountId: string): void {
  const { [accountId]: known, ...others } = waiting()
  if (known) storage.set(KEY, others)
}
// Whoever is back wants them again.
onSessionStart(() => forget(session.accountId))

/** Sends what the server has not answered yet. */
export function endNotifications(): void {
  for (const [accountId, headers] of Object.entries(waiting()))
    savePushClientId(accountId, '', '', headers).then(
      () => forget(accountId),
      failure => isAnswered(failure) && forget(accountId),
    )
}

/** Before the session goes: the next one at this phone shall not read the account's notifications. */
export function keepToEndNotifications(): void {
  if (storage.get('pushClientId')) storage.set(KEY, { ...waiting(), [session.accountId]: buildAuthHeaders() })
}
