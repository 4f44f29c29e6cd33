import { fieldsOf, isRecord, jsonOf, parseJson, rowsOf, textOf, timeOf } from '@/core/answer'
import { secondText } from '@/core/dates'
import { httpGet, httpPost } from '@/core/request'

/** What the user or the customer service has said. */
export interface KefuChatMessage {
  id: string
  content: string
  /** In milliseconds. */
  time: number
  isSelf: boolean
}

const USER = 1

/** The service writes HTML; "<" alone is none. */
const plain = (text: string): string =>
  text
    .replaceAll(/<br\s*\/?>/gi, '\n')
    .replaceAll(/<\/?[a-z][^>]*>/gi, '')
    .trim()

/** A record with the text, as it is or written out as JSON; or the mere text. */
function textIn(content: unknown): string {
  const read = typeof content === 'string' ? (parseJson(content) ?? content) : content
  return isRecord(read) ? textOf(read.text) : textOf(read)
}

/** `no` counts the pages from 1, which go back in time; `before` is the earliest moment of those known. */
export async function listKefuMessages(no: number, limit: number, before?: number): Promise<KefuChatMessage[]> {
  const query = { no, limit, createTime: before && secondText(before) }
  const { data } = fieldsOf(await httpGet('/promotion/kefu-message/list', query))
  return rowsOf(data).map(({ id, content, createTime, senderType }) => ({
    id: textOf(id) || `history-${textOf(createTime)}`,
    content: plain(textIn(content)),
    time: timeOf(createTime) || Date.now(),
    isSelf: senderType === USER,
  }))
}

/** A message that the server brings unasked; undefined for whatever else it says. */
export function readKefuFrame(data: unknown): KefuChatMessage | undefined {
  const frame = jsonOf(data)
  if (!isRecord(frame) || !['kefu_message_type', ''].includes(textOf(frame.type))) return undefined
  const message = jsonOf(frame.content)
  if (typeof frame.content === 'string' && message === undefined) return undefined
  const { id, content, text, createTime, senderType } = fieldsOf(message)
  const said = plain(textIn(content) || textOf(text, frame.text, fieldsOf(frame.body).text))
  if (!said) return undefined
  const time = timeOf(createTime) || Date.now()
  return {
    id: textOf(frame.id, id) || `ws-${time}`,
    content: said,
    time,
    isSelf: senderType === USER || frame.senderType === USER,
  }
}

const TEXT = 1

/** Silent: the page tells why it was not sent. What was sent comes back as a frame. */
export const sendKefuMessage = (text: string): Promise<unknown> =>
  httpPost('/promotion/kefu-message/send', { contentType: TEXT, content: JSON.stringify({ text }) }, { silent: true })
