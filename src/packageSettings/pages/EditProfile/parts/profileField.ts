import { saveEmployeeProfile, type EmployeeField } from '@/api/employeeProfile'
import { currentIdentity } from '@/core/identity'
import { useForm } from '@/features/forms/useForm'
import { keepIdentity } from '@/features/identity/ownIdentity'
import { goBack, usePage } from '@/platform/pages'
import { storage } from '@/platform/storage'

interface ProfileField<Value> {
  /** What stands in the field at first. */
  start: string
  /** What its text means; undefined when that is nothing, as `problem` says. */
  read: (text: string) => Value | undefined
  problem?: string
  /** Keeps it in the profile of the person. */
  savePerson: (value: Value) => Promise<unknown>
  /** The field's name in the profile of an employee; left out where only people have it. */
  employeeField?: EmployeeField
  /** Where the phone keeps what a person has told. */
  keys: readonly string[]
}

/** One field of the user's profile, on a page of its own: saved for the identity that the page was opened with, then left. */
export function useProfileField<Value extends string | number>({
  start,
  read,
  problem = '',
  savePerson,
  employeeField,
  keys,
}: ProfileField<Value>) {
  const forCompany = usePage().query.identityType === 'COMPANY'
  const own = currentIdentity()
  const form = useForm({
    values: { text: start },
    check: ({ text }) => (read(text) === undefined ? { text: problem } : undefined),
  })

  async function send({ text }: typeof form.values, stopped: AbortSignal) {
    await keepIdentity(own, stopped)
    const value = read(text)!
    await (forCompany && employeeField ? saveEmployeeProfile({ [employeeField]: String(value) }) : savePerson(value))
    if (!forCompany) for (const key of keys) storage.set(key, value)
  }

  async function save() {
    if (await form.save(send, { during: '保存中', done: '已保存', failed: '保存失败' })) goBack()
  }
  return { form, forCompany, save }
}
