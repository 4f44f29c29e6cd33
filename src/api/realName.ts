import { fieldsOf, textOf } from '@/core/answer'
import { httpGet, httpPost } from '@/core/request'

/** The name that the user has proved to be theirs; name and number are empty before. */
interface RealNameRecord {
  realName: string
  idNumber: string
  idType: string
}

/** The real name, and the nickname used without one. */
interface OwnRecord extends RealNameRecord {
  id: string
  clientAccountId: string
  nickName: string
  avatar: string
}

export async function getRealName(): Promise<OwnRecord> {
  const answer = fieldsOf(await httpGet('/client/my/getRealname'))
  const record = fieldsOf(answer.data ?? answer)
  return {
    realName: textOf(record.realName),
    idNumber: textOf(record.idNumber),
    idType: textOf(record.idType) || '身份证',
    id: textOf(record.id),
    clientAccountId: textOf(record.clientAccountId),
    nickName: textOf(record.nickName),
    avatar: textOf(record.avatarUrl),
  }
}

export const isVerified = ({ realName, idNumber }: RealNameRecord): boolean => !!realName && !!idNumber

/** Silent: the form tells what became of it. */
export const submitRealNameAuth = (record: RealNameRecord): Promise<unknown> =>
  httpPost('/client/mine/profile/realname/auth/submit', record, { silent: true, accept: true })
