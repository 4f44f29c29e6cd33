import { answerMessage, fieldsOf, numberOf } from '@/core/answer'
import { TransportError } from '@/platform/http'

/** Whom a scanned code names; undefined when nobody. Codes hold an id, "userID=" and one, or an address with that in its query. */
export const idInCode = (text: string): string | undefined => (/^\d+$/.test(text) ? text : /userID=([^&]+)/.exec(text)?.[1])

const UNKNOWN_CODES = [70107, 70114, 40003]
const UNKNOWN_WORDS = /not exist|not found|Invalid_To_Account|用户不存在/i

/** What to tell the user when nobody was found. */
export function lookUpFailure(error: unknown): string {
  if (error instanceof TransportError) return '网络错误，请检查网络连接'
  if (fieldsOf(error).statusCode) return '请求失败'
  const words = answerMessage(error)
  if (UNKNOWN_CODES.includes(numberOf(fieldsOf(error).ErrorCode)) || UNKNOWN_WORDS.test(words)) return '该用户不存在'
  return words || '未找到该用户'
}
