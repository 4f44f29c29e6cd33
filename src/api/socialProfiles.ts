import { dataOf, fieldsOf, isOk, numberOf } from '@/core/answer'
import { httpGet } from '@/core/request'

/** How others rate a person. */
export interface SocialScore {
  /** Out of five. */
  reputation: number
  strength: number
}

export async function getSocialProfileScore(id: string): Promise<SocialScore> {
  const answer = await httpGet('/client/social/profile/score', { id }, undefined, true)
  const data = dataOf(answer)
  if (!isOk(answer) || !fieldsOf(answer).data) throw answer
  return {
    reputation: numberOf(data.reputationValue ?? data.reputation),
    strength: numberOf(data.strengthValue ?? data.power),
  }
}
