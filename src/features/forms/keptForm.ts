import { onScopeDispose, watch } from 'vue'
import { fieldsOf, type Fields } from '@/core/answer'
import { ownKey, session } from '@/core/session'
import { storage } from '@/platform/storage'

/** Fields that the phone never keeps. */
const SECRET = /password|idNumber|idCard/i
/** The oldest go when there are more. */
const MOST_FORMS = 20

const isEmpty = (value: unknown) => !value || (Array.isArray(value) && !value.length)

/**
 * Keeps on the phone, with their account, what somebody prepares and has not sent: whoever comes back to it after the app was closed
 * goes on. It goes with the calling component, which closes once it is sent or given up.
 */
export function keepForm(values: object, isChanged: () => boolean) {
  const { accountId } = session
  const key = ownKey('newForms')
  const plain = (): Fields => JSON.parse(JSON.stringify(values, (name, value) => (SECRET.test(name) ? undefined : value)))
  /** Its name, as long as it is kept, and what stood in it at first. */
  let record: string | undefined
  let opened: Fields
  let isSent = false

  function store(form?: Fields) {
    if (!record || !accountId || accountId !== session.accountId) return
    const { [record]: _, ...others } = fieldsOf(storage.get(key))
    const forms = Object.entries(form ? { ...others, [record]: form } : others)
    if (forms.length) storage.set(key, Object.fromEntries(forms.slice(-MOST_FORMS)))
    else storage.remove(key)
  }
  const update = () => store(isChanged() ? { opened, values: plain(), isSent } : undefined)
  watch(() => values, update, { deep: true })

  const kept = {
    /** It was sent before the app was closed, and nobody has heard what became of it: the user decides whether it goes out again. */
    wasSent: false,
    /** Notes whether it is on its way, or may have arrived. */
    markSent(now: boolean) {
      isSent = now
      update()
    },
    /** Puts back what was written before, once the form holds what it begins with; later calls are for nothing until it is forgotten. */
    open(name: string) {
      if (record) return
      record = name
      opened = plain()
      const before = accountId ? fieldsOf(fieldsOf(storage.get(key))[name]) : {}
      const known = fieldsOf(before.opened)
      // What the form begins with only now, such as a picture, stays.
      const isNew = (field: string) => !isEmpty(opened[field]) && JSON.stringify(opened[field]) !== JSON.stringify(known[field])
      const written = Object.entries(fieldsOf(before.values)).filter(([field]) => field in values && !isNew(field))
      Object.assign(values, Object.fromEntries(written))
      kept.wasSent = isSent = before.isSent === true && isChanged()
    },
    forget() {
      store()
      record = undefined
    },
  }
  onScopeDispose(kept.forget)
  return kept
}
