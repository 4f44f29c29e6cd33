import { dataOf, isOk, textOf } from '@/core/answer'
import { httpGet, httpPost } from '@/core/request'

/** The kinds of business items that the user wants to see, in their order. */
export async function getCareerOptions(): Promise<string[]> {
  const answer = await httpGet('/client/personal/guide/career/options')
  const { selected } = dataOf(answer)
  return isOk(answer, { zero: true }) && Array.isArray(selected) ? selected.map(code => textOf(code)) : []
}

/** Codes in the user's order, and all the others. */
export const saveCareerOptions = (selected: string[], removed: string[]) =>
  httpPost('/client/personal/guide/career/options', { selected, removed })
