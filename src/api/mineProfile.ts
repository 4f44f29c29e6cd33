import { accepted, dataOf, isRecord, textOf } from '@/core/answer'
import { httpGet, httpPost } from '@/core/request'

/** What the user tells of themselves as a person. */
export interface MineProfileDetail {
  nickName: string
  gender: string
  /** In years; may be empty. */
  age: string
  /** The identity that everybody sees. */
  currentIdentity?: { organizationName: string; identityName: string; verifyStatus: string }
}

/** The field holds the age, in old records the year of birth. */
function ageOf(birthYear: unknown): string {
  const number = Number.parseInt(textOf(birthYear), 10)
  if (Number.isNaN(number)) return ''
  return String(number > 1900 ? Math.max(0, new Date().getFullYear() - number) : number)
}

export async function getMineProfileDetail(): Promise<MineProfileDetail> {
  const { nickName, gender, birthYear, currentIdentity } = dataOf(await httpGet('/client/mine/profile/detail'))
  return {
    nickName: textOf(nickName),
    gender: textOf(gender),
    age: ageOf(birthYear),
    currentIdentity: isRecord(currentIdentity)
      ? {
          organizationName: textOf(currentIdentity.organizationName),
          identityName: textOf(currentIdentity.identityName),
          verifyStatus: textOf(currentIdentity.verifyStatus),
        }
      : undefined,
  }
}

const save = (field: string, value: object, stored?: () => Promise<object>): Promise<unknown> =>
  httpPost(`/client/mine/profile/${field}/save`, value, { sets: `profile/${field}`, stored })

export const saveMineAvatar = (avatarUrl: string) => save('avatar', { avatarUrl })
export const saveMineNickname = async (nickName: string) =>
  accepted(await save('nickname', { nickName }, getMineProfileDetail), { flags: true })
export const saveMineGender = (gender: string) => save('gender', { gender })
export const saveMineBirthYear = (age: number) => save('birthYear', { birthYear: age })
