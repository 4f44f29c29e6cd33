import { customRef, type Ref } from 'vue'
import { fieldsOf } from '@/core/answer'
import { session } from '@/core/session'
import { storage } from '@/platform/storage'

/** Unsent messages, drafts and questions by account. They outlive a sign-out: whoever wrote will be back. */
const UNSENT_KEY = 'kept:unsentMessages'
const ofAll = () => fieldsOf(storage.get(UNSENT_KEY))

/** What the account that is signed in has written and nobody has got yet; never older than what another tab has stored. */
export function ownUnsent<T>(name: 'letters' | 'drafts' | 'questions', nothing: T): Ref<T> {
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

/** What was written while nobody was signed in, to be handed to its owner. */
export function takeOfVisitor<T>(name: 'questions'): T | undefined {
  const { '': visitor, ...others } = ofAll()
  if (visitor) storage.set(UNSENT_KEY, others)
  return fieldsOf(visitor)[name] as T | undefined
}
