import { customRef, type Ref } from 'vue'
import { fieldsOf } from '@/core/answer'
import { session } from '@/core/session'
import { storage } from '@/platform/storage'

/** Unsent messages, drafts and questions by account. They outlive a sign-out: whoever wrote will be back. */
const UNSENT_KEY = 'kept:unsentMessages'

/** What the account that is signed in has written and nobody has got yet; never older than what another tab has stored. */
export function ownUnsent<T>(name: 'letters' | 'drafts' | 'questions', nothing: T): Ref<T> {
  const ofAll = () => fieldsOf(storage.get(UNSENT_KEY))
  const ofAccount = () => fieldsOf(ofAll()[session.accountId])
  return customRef((track, trigger) => {
    storage.onForeignChange(UNSENT_KEY, trigger)
    return {
      get() {
        track()
        return (ofAccount()[name] as T | undefined) ?? nothing
      },
      set(value) {
        storage.set(UNSENT_KEY, { ...ofAll(), [session.accountId]: { ...ofAccount(), [name]: value } })
        trigger()
      },
    }
  })
}
