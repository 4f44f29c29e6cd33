import type { SocialScore } from '@/api/socialProfiles'
import { dataOf, fieldsOf, isOk, numberOf, textOf } from '@/core/answer'
import { localTime } from '@/core/dates'
import { appEvents } from '@/core/events'
import { httpGet } from '@/core/request'

/** The signed-in user as the identity in use shows them; texts are empty where the server sends none. */
interface MineSummary {
  name: string
  avatarUrl: string
  identityName: string
  identityType: 'PERSON' | 'COMPANY' | ''
  organizationName: string
  invitationCode: string
  invitationUrl: string
  /** What the personal identity is marked with. */
  personIdentityTag: string
  /** The level's name, in front of a "(" when more follows. */
  memberLevel: string
  /** The membership that the identity in use holds. */
  packageId: string
  memberName: string
  memberTime: string
  /** How others rate the user, where the ratings themselves cannot be had. */
  score: SocialScore
  /** The name that the chat service knows the account by. */
  userName: string
}

function summaryOf(answer: unknown): MineSummary {
  const data = dataOf(answer)
  const type = textOf(data.identityType)
  return {
    name: textOf(data.name, data.nickName),
    avatarUrl: textOf(data.avatarUrl),
    identityName: textOf(data.identityName),
    identityType: type === 'PERSON' || type === 'COMPANY' ? type : '',
    organizationName: textOf(data.organizationName),
    invitationCode: textOf(data.invitationCode),
    invitationUrl: textOf(data.invitationUrl),
    personIdentityTag: textOf(fieldsOf(data.personIdentityTag).tagName, data.personIdentityTag),
    memberLevel: textOf(data.memberLevel),
    packageId: textOf(data.packageId),
    memberName: textOf(data.memberName),
    memberTime: localTime(data.memberTime),
    score: { strength: numberOf(data.sumStrength), reputation: numberOf(data.sumWord) },
    userName: textOf(data.username, data.userName, data.userID, data.imUserId),
  }
}

/** Whoever asks, a server that wants an identity to be chosen first is heard by the whole app. */
export async function getMineSummary(): Promise<MineSummary> {
  const answer = await httpGet('/client/mine/summary')
  const { data } = fieldsOf(answer)
  if (isOk(answer) && fieldsOf(data).needSelectIdentity === true) appEvents.emit('needSelectIdentity', data)
  return summaryOf(answer)
}
