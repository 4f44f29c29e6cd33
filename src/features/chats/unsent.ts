import { computed, shallowRef, type WritableComputedRef } from 'vue'
import { fieldsOf } from '@/core/answer'
import { onSessionEnd, onSessionStart, session } from '@/core/session'
import { storage } from '@/platform/storage'

/** By account. Outlives a sign-out: whoever wrote will be back. */
const UNSENT_KEY = 'unsentMessages'

/** What the account that is signed in has written and nobody has got yet. */
export function ownUnsent<T>(name: 'letters' | 'drafts' | 'question', nothing: T): WritableComputedRef<T> {
  const ofAll = () => fieldsOf(storage.get(UNSENT_KEY))
  const ofAccount = () => fieldsOf(ofAll()[session.accountId])
  const read = () => (ofAccount()[name] as T | undefined) ?? nothing
  const current = shallowRef(read())
  onSessionStart(() => (current.value = read()))
  onSessionEnd(() => (current.value = nothing))
  return computed({
    get: () => current.value,
    set(value) {
      current.value = value
      storage.set(UNSENT_KEY, { ...ofAll(), [session.accountId]: { ...ofAccount(), [name]: value } })
    },
  })
}
