import { fieldsOf, textOf } from '@/core/answer'
import { httpGet, httpPost } from '@/core/request'

/** The name that the user has proved to be theirs; name and number are empty before. */
export interface RealNameRecord {
  realName: string
  idNumber: string
  idType: string
}

export async function getRealName(): Promise<RealNameRecord> {
  const answer = fieldsOf(await httpGet('/client/my/getRealname'))
  const { realName, idNumber, idType } = fieldsOf(answer.data ?? answer)
  return { realName: textOf(realName), idNumber: textOf(idNumber), idType: textOf(idType) || '身份证' }
}

export const isVerified = ({ realName, idNumber }: RealNameRecord): boolean => !!realName && !!idNumber

/** Silent: the form tells what became of it. */
export const submitRealNameAuth = (record: RealNameRecord): Promise<unknown> =>
  httpPost('/client/mine/profile/realname/auth/submit', record, undefined, true)
