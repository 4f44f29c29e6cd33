import { accepted, fieldsOf, type Fields, type SuccessRule } from '@/core/answer'
import { httpGet } from '@/core/request'

/** Whoever asks one of the chat's paths tells of a refusal in their own words. */
export const getFromIm = (path: string, query?: object, accept?: true | SuccessRule, sets?: string): Promise<unknown> =>
  httpGet(`/client/im/${path}`, query, { silent: true, accept, sets })

/** The chat's paths tell of success in two more ways. */
export async function changed(request: Promise<unknown>): Promise<Fields> {
  const answer = fieldsOf(await request)
  if (answer.status !== 0 && answer.msg !== '操作成功') accepted(answer, { zero: true, flags: true })
  return answer
}
