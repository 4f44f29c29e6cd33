import { saveEmployeeProfile, type EmployeeField } from '@/api/employeeProfile'
import { runAction } from '@/core/runAction'
import { goBack, usePage } from '@/platform/pages'
import { storage } from '@/platform/storage'

interface ProfileField<Value> {
  /** Keeps it in the profile of the person. */
  savePerson: (value: Value) => Promise<unknown>
  /** Its name in the profile of an employee; without one only people have it. */
  employeeField?: EmployeeField
  /** Where the phone keeps what a person has told. */
  keys: readonly string[]
}

/** One field of the user's profile, on a page of its own: saved for the identity that the page was opened with, then left. */
export function useProfileField<Value extends string | number>({ savePerson, employeeField, keys }: ProfileField<Value>) {
  const page = usePage()
  const forCompany = page.query.identityType === 'COMPANY'
  return {
    forCompany,
    async save(value: Value): Promise<void> {
      const save = async () => {
        await (forCompany && employeeField ? saveEmployeeProfile({ [employeeField]: String(value) }) : savePerson(value))
        if (!forCompany) for (const key of keys) storage.set(key, value)
      }
      if (await runAction(save, { during: '保存中', done: '已保存', failed: '保存失败' })) goBack()
    },
  }
}
