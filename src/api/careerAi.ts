import { dataOf, fieldsOf, textOf } from '@/core/answer'
import { httpPost } from '@/core/request'

/** The server's AI helps to write business items. All calls reject with an answer that brings nothing. */

const MAX_LENGTH = 4000

const ask = (path: string, content: string): Promise<unknown> =>
  httpPost(`/client/career/supply-chain-ai/${path}`, { content: content.slice(0, MAX_LENGTH) }, { accept: { zero: true } })

/** The texts in a value of any shape, in their order, each once. */
export function flattenTagSuggestions(value: unknown): string[] {
  if (typeof value !== 'object') return textOf(value) ? [textOf(value)] : []
  return [...new Set(Object.values(value ?? {}).flatMap(flattenTagSuggestions))]
}

export const suggestCareerTags = async (content: string): Promise<string[]> =>
  flattenTagSuggestions(fieldsOf(await ask('tag-suggestions', content)).data)

/** A new introduction from what is told of the item. */
export async function writeCareerIntroduction(content: string): Promise<string> {
  const answer = await ask('introduction', content)
  const { introduction, content: written, text } = dataOf(answer)
  const found = textOf(fieldsOf(answer).data) || textOf(introduction, written, text)
  if (!found) throw answer
  return found
}

/** The user's own introduction, written better. What is too long for the AI stays as it is. */
export const polishCareerIntroduction = async (own: string): Promise<string> =>
  (await writeCareerIntroduction(own)) + own.slice(MAX_LENGTH)
