import { accepted, dataOf, isRecord, textOf } from '@/core/answer'
import { httpGet, httpPost } from '@/core/request'

/** What the user tells of themselves as a person. */
export interface MineProfileDetail {
  nickName: string
  gender: string
  /** The age in years; old records hold the year itself. */
  birthYear: string
  /** The identity that everybody sees. */
  currentIdentity?: { organizationName: string; identityName: string; verifyStatus: string }
}

export async function getMineProfileDetail(): Promise<MineProfileDetail> {
  const { nickName, gender, birthYear, currentIdentity } = dataOf(await httpGet('/client/mine/profile/detail'))
  return {
    nickName: textOf(nickName),
    gender: textOf(gender),
    birthYear: textOf(birthYear),
    currentIdentity: isRecord(currentIdentity)
      ? {
          organizationName: textOf(currentIdentity.organizationName),
          identityName: textOf(currentIdentity.identityName),
          verifyStatus: textOf(currentIdentity.verifyStatus),
        }
      : undefined,
  }
}

const save = (field: string, value: object): Promise<unknown> => httpPost(`/client/mine/profile/${field}/save`, value)

export const saveMineAvatar = (avatarUrl: string) => save('avatar', { avatarUrl })
export const saveMineNickname = async (nickName: string) => accepted(await save('nickname', { nickName }), { flags: true })
export const saveMineGender = (gender: string) => save('gender', { gender })
export const saveMineBirthYear = (age: number) => save('birthYear', { birthYear: age })
