import { fieldsOf, firstOf, numberOf, parseJson, rowsOf, textOf, type Fields } from '@/core/answer'
import { twoDigits } from '@/core/dates'
import { translateText } from '@/i18n'
import { translateDescription } from '@/im/preview'
import type { ImMessage } from '@/im/sdk'
import { webAddressOf } from '@/platform/webPage'
import { fullFileName } from '../files/fileTypes'

/** A message as the page shows it. */
export interface ChatMessage {
  id: string
  type: 'text' | 'image' | 'audio' | 'video' | 'file'
  /** The text, or where the picture, sound or file is: of the web, or one's own of this phone. Empty when nobody can tell. */
  content: string
  /** In milliseconds. */
  time: number
  isSelf: boolean
  /** Set as long as the service does not have one's own message. */
  status?: 'sending' | 'failed'
  fileName?: string
  /** In bytes. */
  fileSize?: number
  /** How long a voice message is. */
  seconds?: number
  /** Several records may tell of one call; the last one counts. */
  callRoom?: string
  sender: { id: string; name: string; avatar: string }
}

type Content = Pick<ChatMessage, 'type' | 'content'> & Partial<ChatMessage>

/** A record, or a text that holds one, or a text that holds such a text. */
const recordIn = (value: unknown): Fields => {
  let found = value
  for (let depth = 0; depth < 2 && typeof found === 'string'; depth++) found = parseJson(found)
  return fieldsOf(found)
}

const VIDEO_CALL = 2
const [CANCELLED, REFUSED, ALSO_REFUSED, BUSY] = [2, 3, 4, 5]

/** What became of a call; nothing while it only rings. */
function callText(action: number, seconds: number, isSelf: boolean): string {
  if (seconds > 0) return translateText('通话时长 {time}', { time: `${twoDigits(seconds / 60)}:${twoDigits(seconds % 60)}` })
  if (action === CANCELLED) return translateText(isSelf ? '已取消' : '对方已取消')
  if (action === REFUSED || action === ALSO_REFUSED) return translateText(isSelf ? '对方已拒绝' : '已拒绝')
  return action === BUSY ? translateText(isSelf ? '对方忙线' : '忙线未接听') : ''
}

function readCall(signal: Fields, from: string, ownId: string): Content | undefined {
  const call = recordIn(signal.data)
  if (call.businessID !== 'av_call') return undefined
  const isSelf = textOf(signal.inviter, from) === ownId
  const text = callText(numberOf(signal.actionType), numberOf(call.call_end), isSelf)
  if (!text) return undefined
  const kind = translateText(numberOf(call.call_type) === VIDEO_CALL ? '视频通话' : '语音通话')
  const room = textOf(call.room_id, fieldsOf(call.data).room_id)
  return {
    type: 'text',
    content: `📞 ${translateText('{kind} {text}', { kind, text })}`,
    isSelf,
    callRoom: room === '0' ? undefined : room || undefined,
  }
}

function readCustom(payload: Fields, from: string, ownId: string): Content | undefined {
  const data = recordIn(payload.data)
  const extension = recordIn(payload.extension)
  const picture = [data, extension].find(({ businessID }) => businessID === 'quorvane_image')
  const url = picture && textOf(picture.url, picture.imageUrl, fieldsOf(picture.data).url)
  if (url) return { type: 'image', content: url }
  if (typeof data.businessID === 'number') return readCall(data, from, ownId)
  if (data.businessID === 'av_call') return undefined
  return { type: 'text', content: translateDescription(textOf(payload.description) || '[自定义消息]') }
}

const READERS: Readonly<Record<string, (payload: Fields, from: string, ownId: string) => Content | undefined>> = {
  TIMTextElem: ({ text }) => ({ type: 'text', content: String(text ?? '') }),
  TIMImageElem: ({ imageInfoArray }) => ({ type: 'image', content: textOf(fieldsOf(rowsOf(imageInfoArray)[0]).url) }),
  TIMVideoFileElem: ({ videoUrl, remoteVideoUrl }) => ({ type: 'video', content: textOf(videoUrl, remoteVideoUrl) }),
  TIMSoundElem: ({ url, audioUrl, remoteAudioUrl, second, duration }) => ({
    type: 'audio',
    content: textOf(remoteAudioUrl, url, audioUrl),
    seconds: Math.max(1, Math.round(numberOf(firstOf(second, duration)))),
  }),
  TIMFileElem: ({ fileUrl, url, fileName, fileSize }) => ({
    type: 'file',
    content: textOf(fileUrl, url),
    // The name under which it opens: its address may lead to another kind of file than it says.
    fileName: textOf(fileName) && fullFileName(textOf(fileUrl, url), textOf(fileName)),
    fileSize: numberOf(fileSize),
  }),
  TIMCustomElem: readCustom,
}

/** Undefined for what is nothing to read, such as a call that still rings. */
export function toChatMessage(message: ImMessage, ownId: string): ChatMessage | undefined {
  const { ID, from, time, type, payload, nick, avatar } = message
  const content = READERS[type]?.(fieldsOf(payload), from, ownId)
  if (!content) return undefined
  return {
    id: ID,
    time: time * 1000,
    isSelf: !!ownId && from === ownId,
    sender: { id: from, name: textOf(nick), avatar: textOf(avatar) },
    ...content,
    ...(content.type !== 'text' && !webAddressOf(content.content) && { content: '' }),
  }
}

/** Whether two messages are one; the records of a call count as one message. */
const isSame = (one: ChatMessage, other: ChatMessage): boolean =>
  one.id === other.id || (one.callRoom !== undefined && one.callRoom === other.callRoom)

/** The list with these messages in it: a known one is replaced where it stands, and of one call only the last record stays. */
export function mergeMessages(list: readonly ChatMessage[], news: readonly ChatMessage[]): ChatMessage[] {
  const merged = [...list]
  for (const message of news) {
    const place = merged.findIndex(one => isSame(one, message))
    if (place < 0) merged.push(message)
    else merged[place] = message
  }
  return merged
}

/** The list after a message was changed, to nothing if `changed` is undefined. An older one, not loaded yet, stays away. */
export function changeMessage(list: readonly ChatMessage[], id: string, changed?: ChatMessage): ChatMessage[] {
  if (!changed) return list.filter(one => one.id !== id)
  return list.some(one => isSame(one, changed)) ? mergeMessages(list, [changed]) : [...list]
}

/** Several records may tell of one call: only the last one stays. */
const withoutOldCalls = (list: readonly ChatMessage[]): ChatMessage[] =>
  list.filter(({ callRoom }, i) => !callRoom || list.findLastIndex(one => one.callRoom === callRoom) === i)

export const joinOlder = (page: readonly ChatMessage[], list: readonly ChatMessage[]): ChatMessage[] =>
  withoutOldCalls([...page.filter(({ id }) => !list.some(known => known.id === id)), ...list])

/**
 * The list with its end as the service has it now. Where so much was missed that the two don't meet, what is older goes: it
 * can be loaded again, without a gap. `isJoined`: the list begins where it did.
 */
export function joinNewest(list: readonly ChatMessage[], newest: readonly ChatMessage[]) {
  const known = new Set(newest.map(({ id }) => id))
  // Only what the page begins with: later ones may have come by themselves, after a gap.
  const meeting = Math.max(
    0,
    list.findIndex(({ id }) => id === newest[0]?.id),
  )
  const end = newest.at(-1)?.time ?? 0
  const later = list.slice(meeting).filter(({ id, time }) => !known.has(id) && time >= end)
  return { list: withoutOldCalls([...list.slice(0, meeting), ...newest, ...later]), isJoined: meeting > 0 }
}

/**
 * One's own messages that the service does not have yet stand last; a refused one stays where it was written. Of some the
 * service has only not said that they came.
 */
export function withWaiting(list: readonly ChatMessage[], waiting: readonly ChatMessage[]): ChatMessage[] {
  const all = [...list]
  for (const message of waiting) {
    if (list.some(({ id }) => id === message.id)) continue
    const isRefused = message.status === 'failed'
    all.splice(isRefused ? all.findLastIndex(({ time }) => time <= message.time) + 1 : all.length, 0, message)
  }
  return all
}

const SEPARATED_MS = 5 * 60_000

/** Whether the time stands above a message: after a longer silence. */
export const beginsAnew = (message: ChatMessage, before?: ChatMessage): boolean =>
  !before || message.time - before.time > SEPARATED_MS
