import { accepted, fieldsOf, type Fields } from '@/core/answer'
import { httpGet, type RequestOptions } from '@/core/request'

export type ImOptions = Pick<RequestOptions, 'accept' | 'sets' | 'stored'>

/** Whoever asks one of the chat's paths tells of a refusal in their own words. */
export const getFromIm = (path: string, query?: object, options?: ImOptions): Promise<unknown> =>
  httpGet(`/client/im/${path}`, query, { silent: true, ...options })

/** The chat's paths tell of success in two more ways. */
export async function changed(request: Promise<unknown>): Promise<Fields> {
  const answer = fieldsOf(await request)
  if (answer.status !== 0 && answer.msg !== '操作成功') accepted(answer, { zero: true, flags: true })
  return answer
}
