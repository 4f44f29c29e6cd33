import { answerMessage, fieldsOf, firstOf, isRecord, jsonOf, rowsOf, textOf, type Fields } from '@/core/answer'
import { httpPost } from '@/core/request'

/** The server's AI leads the user to a business item that is ready to be published. Refusals reject with the answer. */

/** A kind of item that the user may publish; `value` is a code or a name. */
export interface PublishOption {
  label: string
  value: string
}

async function ask(path: string, body?: object): Promise<Fields> {
  return fieldsOf(await httpPost(path, body, { accept: true }))
}

/** Without options the user may publish nothing, and `reason` says why, if the server does. */
export async function startAiWizard(): Promise<{ memoryId: string; options: PublishOption[]; reason: string }> {
  const answer = await ask('/ai/wizard/start')
  const options = rowsOf(answer.options)
    .map(({ label, value }) => ({ label: textOf(label, value), value: textOf(value, label) }))
    .filter(({ value }) => value)
  return { memoryId: textOf(answer.memoryId), options, reason: answerMessage(answer) }
}

export async function selectCareerType(body: { memoryId: string; type: string }): Promise<void> {
  const answer = await ask('/ai/career/type/select', body)
  if (firstOf(answer.requiredFields) === undefined) throw answer
}

/** What the AI has made of the user's words and files: fields of a business item. */
export async function parseCareerFormSuggestion(body: {
  memoryId: string
  userMessage: string
  imageUrls: string[]
  fileUrls: string[]
}): Promise<Fields> {
  const suggestion = jsonOf((await ask('/ai/career/form-suggest/parse', body)).json)
  if (!isRecord(suggestion)) throw new Error()
  return suggestion
}
