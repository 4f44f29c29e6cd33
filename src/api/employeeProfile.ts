import { accepted, dataOf, fieldsOf, textOf } from '@/core/answer'
import { httpGet, httpPost, uploadWithAuth } from '@/core/request'
import { readLocalFile, type LocalFile } from '@/platform/files'

/** How the user appears in the company that they act for. */
export interface EmployeeProfile {
  avatar: string
  nickname: string
  gender: string
  position: string
  phone: string
  email: string
  intro: string
}

export async function getEmployeeProfile(): Promise<EmployeeProfile> {
  const data = dataOf(await httpGet('/client/enterprise/employee/profile/detail', undefined, { accept: true }))
  return {
    avatar: textOf(data.employeeAvatar, data.avatar),
    nickname: textOf(data.employeeNickname, data.nickname),
    gender: textOf(data.employeeGender),
    position: textOf(data.position),
    phone: textOf(data.phone),
    email: textOf(data.email),
    intro: textOf(data.intro),
  }
}

export type EmployeeField = 'employeeAvatar' | 'employeeNickname' | 'employeeGender' | 'position' | 'phone' | 'email' | 'intro'

export const EMPLOYEE_RECORD = 'employee'

/** Changes what is given and leaves the rest. Whoever gives more than one field has a form that keeps the order. */
export function saveEmployeeProfile(changes: Partial<Record<EmployeeField, string>>): Promise<unknown> {
  const sets = Object.keys(changes).length > 1 ? undefined : EMPLOYEE_RECORD
  return httpPost('/client/enterprise/employee/profile/save', changes, { accept: true, sets })
}

/** Answers the address of the picture. */
export async function uploadEmployeeAvatar({ path, name }: Pick<LocalFile, 'path' | 'name'>): Promise<string> {
  const file = await readLocalFile(path)
  const answer = file && accepted(await uploadWithAuth({ url: '/client/file/upload', file, fileName: name }))
  const address = textOf(fieldsOf(answer).data)
  if (!address) throw answer
  return address
}
