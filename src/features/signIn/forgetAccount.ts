import { fieldsOf, isRecord, textOf } from '@/core/answer'
import { storage } from '@/platform/storage'

/** What others wait for in any case: payments, and the end of the account's notifications. */
const STAYS = ['kept:paymentClaims', 'kept:notificationsToEnd']

/** Removes what the phone has kept for an account that is gone for good. `ids`: what the account is known by. */
export function forgetAccount(ids: readonly string[]): void {
  const isOwn = (name: string) => ids.some(id => id && (name === id || name.startsWith(`${id}/`)))
  for (const key of storage.keys()) {
    if (!key.startsWith('kept:') || STAYS.includes(key)) continue
    const value = storage.get(key)
    if (isOwn(key.split(/[:_]/).at(-1)!)) storage.remove(key)
    else if (Array.isArray(value))
      storage.set(
        key,
        value.filter(one => !isOwn(textOf(fieldsOf(one).accountId))),
      )
    else if (isRecord(value)) storage.set(key, Object.fromEntries(Object.entries(value).filter(([name]) => !isOwn(name))))
  }
}
