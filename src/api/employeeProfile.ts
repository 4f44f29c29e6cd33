import { accepted, dataOf, textOf } from '@/core/answer'
import { httpGet, httpPost } from '@/core/request'

/** How the user appears in the company that they act for. */
export interface EmployeeProfile {
  avatar: string
  nickname: string
  gender: string
}

export async function getEmployeeProfile(): Promise<EmployeeProfile> {
  const { employeeAvatar, employeeNickname, employeeGender } = dataOf(
    accepted(await httpGet('/client/enterprise/employee/profile/detail')),
  )
  return { avatar: textOf(employeeAvatar), nickname: textOf(employeeNickname), gender: textOf(employeeGender) }
}

export type EmployeeField = 'employeeAvatar' | 'employeeNickname' | 'employeeGender'

/** Changes what is given and leaves the rest. */
export const saveEmployeeProfile = async (changes: Partial<Record<EmployeeField, string>>): Promise<unknown> =>
  accepted(await httpPost('/client/enterprise/employee/profile/save', changes))
