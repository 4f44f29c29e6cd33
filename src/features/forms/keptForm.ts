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
 * Keeps on the phone, with their account, what somebody writes into a new form: whoever opens it again after the app was closed writes
 * on. It goes with its page, which closes once the form is saved or given up. `record` names the form.
 */
export function keepForm(record: string, values: object, isChanged: () => boolean) {
  const { accountId } = session
  const key = ownKey('newForms')
  const plain = (): Fields => JSON.parse(JSON.stringify(values, (name, value) => (SECRET.test(name) ? undefined : value)))

  function store(form?: Fields) {
    if (!accountId || accountId !== session.accountId) return
    const { [record]: _, ...others } = fieldsOf(storage.get(key))
    const forms = Object.entries(form ? { ...others, [record]: form } : others)
    if (forms.length) storage.set(key, Object.fromEntries(forms.slice(-MOST_FORMS)))
    else storage.remove(key)
  }

  const kept = accountId ? fieldsOf(fieldsOf(storage.get(key))[record]) : {}
  const opened = plain()
  const known = fieldsOf(kept.opened)
  // What the page has been opened with anew, such as a picture, stays.
  const isNew = (name: string) => !isEmpty(opened[name]) && JSON.stringify(opened[name]) !== JSON.stringify(known[name])
  Object.assign(
    values,
    Object.fromEntries(Object.entries(fieldsOf(kept.values)).filter(([name]) => name in values && !isNew(name))),
  )

  let isSent = kept.isSent === true
  const update = () => store(isChanged() ? { opened, values: plain(), isSent } : undefined)
  const stop = watch(() => values, update, { deep: true })
  const forget = () => (stop(), store())
  onScopeDispose(forget)

  return {
    /** It was sent before the app was closed, and nobody has heard what became of it. */
    wasSent: isSent,
    /** Notes whether it is on its way, or may have arrived. */
    markSent(now: boolean) {
      isSent = now
      update()
    },
    forget,
  }
}
