import { fieldsOf, textOf, type Fields } from '@/core/answer'
import { httpGet, httpPost } from '@/core/request'

export const LONGEST_NICKNAME = 20

const nicknamesIn = ({ nickname, nickName, name }: Fields) => [nickname, nickName, name]

/** A nickname that the server thought up; empty when it had none. */
export async function generateNickname(): Promise<string> {
  const answer = fieldsOf(await httpGet('/ai/nickname/generate'))
  const data = fieldsOf(answer.data)
  const places = [answer.data, ...nicknamesIn(data), ...nicknamesIn(fieldsOf(data.data)), data.data, ...nicknamesIn(answer)]
  return textOf(...places.filter(place => typeof place !== 'object')).slice(0, LONGEST_NICKNAME)
}

/** Silent: the page tells the user how it went. */
export const saveGuideProfile = (profile: { nickName: string; avatarUrl: string }): Promise<unknown> =>
  httpPost('/client/personal/guide/profile/save', profile, { silent: true, sets: 'guideProfile' })

/** What the user is told about; each text is empty when they passed it over. */
export interface ManualUserTags {
  userId: string
  industry: string
  /** Province and city, with a comma between. */
  city: string
  identity: string
  /** The goals in the order of their choice, with commas between. */
  currentGoal: string
}

export const saveManualUserTags = (tags: ManualUserTags): Promise<unknown> =>
  httpPost('/heartbeat/user-tags/manual', tags, { silent: true, sets: 'userTags' })
