import { randomUUID } from 'node:crypto'
import type { ImConversation, ImMessage } from '@/im/sdk'
import { site, withAddresses } from '../world'
import { ChatError, findMember, requireGroup, type Member, type Message, type Phone, type Talk } from './members'

const REVOCABLE_SECONDS = 120
const now = (): number => Math.floor(Date.now() / 1000)
let lastOrder = 0

/** Files that people send stand on this server, as do the app's pictures. */
const withFiles = <T>(data: T): T =>
  withAddresses(JSON.parse(JSON.stringify(data).replaceAll('"/client/storage/', `"${site.api}/client/storage/`)) as T)

/** What this person's phone calls the conversation. */
const talkIdFor = (reader: Member, { conversationType, from, to }: Message): string =>
  conversationType + (conversationType === 'GROUP' || from === reader.id ? to : from)

export function messageFor(reader: Member, message: Message): ImMessage {
  const { order: _, ...shown } = message
  const { name = '', avatar = '' } = findMember(message.from)?.account ?? {}
  const flow = message.from === reader.id ? 'out' : 'in'
  return withFiles({ ...shown, conversationID: talkIdFor(reader, message), flow, nick: name, avatar })
}

export function talkOf(member: Member, conversationID: string): Talk {
  const talk = member.talks.get(conversationID) ?? { messages: [], unread: 0 }
  member.talks.set(conversationID, talk)
  return talk
}

export function profileOf(id: string) {
  const member = findMember(id)
  const { name = '', avatar = '' } = member?.account ?? {}
  return withAddresses({
    userID: id,
    nick: name,
    avatar,
    gender: member?.gender ?? '',
    selfSignature: member?.motto ?? '',
    allowType: 'Allow_Type_Need_Confirm',
  })
}

export function groupProfile(id: string) {
  const { name, avatar, notice, kind } = requireGroup(id)
  return withAddresses({ groupID: id, name, avatar, notification: notice, type: kind })
}

export function conversationFor(member: Member, conversationID: string): ImConversation {
  const { messages, unread } = talkOf(member, conversationID)
  const [, type = '', id = ''] = /^(C2C|GROUP)(.+)$/.exec(conversationID) ?? []
  const last = messages.at(-1)
  return {
    conversationID,
    type,
    unreadCount: unread,
    lastMessage: last && { type: last.type, payload: messageFor(member, last).payload, lastTime: last.time },
    ...(type === 'GROUP' ? { groupProfile: groupProfile(id) } : { userProfile: profileOf(id) }),
  }
}

/** The latest first. */
export const conversationsOf = (member: Member): ImConversation[] =>
  [...member.talks.keys()]
    .map(id => conversationFor(member, id))
    .toSorted((a, b) => (b.lastMessage?.lastTime ?? 0) - (a.lastMessage?.lastTime ?? 0))

const announced = new WeakSet<Member>()

/** Phones hear of all their conversations again; many changes at once make one call. */
export function announceTalks(member: Member): void {
  if (!member.phones.size || announced.has(member)) return
  announced.add(member)
  setTimeout(() => {
    announced.delete(member)
    const list = conversationsOf(member)
    for (const phone of member.phones) phone.hear('CONVERSATION_LIST_UPDATED', list)
  }, 100)
}

export interface Draft {
  ID?: string
  to: string
  conversationType: string
  type: string
  payload: object
  /** In seconds; now unless it belongs to an older talk. */
  time?: number
}

const readersOf = ({ conversationType, from, to }: Message): Set<Member> =>
  new Set(conversationType === 'GROUP' ? requireGroup(to).members.keys() : [findMember(from)!, findMember(to)!])

/** `phone` is where it was written: that one knows already. */
export function deliver(from: Member, draft: Draft, phone?: Phone): Message {
  const { ID = randomUUID(), time = now(), payload, ...rest } = draft
  const message: Message = { ...rest, ID, time, payload: { ...payload }, from: from.id, order: ++lastOrder }
  for (const reader of readersOf(message)) {
    const talk = talkOf(reader, talkIdFor(reader, message))
    talk.messages.push(message)
    if (reader !== from) talk.unread++
    for (const other of reader.phones) {
      if (other !== phone) other.hear('MESSAGE_RECEIVED', [messageFor(reader, message)], message.order)
    }
    announceTalks(reader)
  }
  return message
}

/** What others do when somebody has written to them. */
export const onSent = new Set<(message: Message, from: Member) => void>()

export function send(from: Member, { ID, to, conversationType, type, payload }: Draft, phone?: Phone): ImMessage {
  const isGroup = conversationType === 'GROUP'
  const peer = isGroup ? undefined : findMember(to)
  if (!isGroup && !peer) throw new ChatError(20001, '接收者不存在')
  if (peer?.blocked.has(from)) throw new ChatError(20002, '对方已将您加入黑名单')
  const id = peer?.id ?? requireGroup(to, from).id
  // Sent again because the answer was lost on the way.
  const known = talkOf(from, conversationType + id).messages.find(message => message.ID === ID)
  if (known) return messageFor(from, known)

  const message = deliver(from, { ID, to: id, conversationType, type, payload }, phone)
  for (const listener of onSent) listener(message, from)
  return messageFor(from, message)
}

export function revoke(member: Member, { ID, conversationID }: Pick<ImMessage, 'ID' | 'conversationID'>): void {
  const message = member.talks.get(conversationID)?.messages.find(other => other.ID === ID)
  if (!message) throw new ChatError(20015, '消息不存在或已被撤回')
  if (message.from !== member.id) throw new ChatError(20016, '没有权限撤回该消息')
  if (now() - message.time > REVOCABLE_SECONDS) throw new ChatError(20014, '消息发送时间超过2分钟')
  for (const reader of readersOf(message)) {
    const talk = talkOf(reader, talkIdFor(reader, message))
    const index = talk.messages.indexOf(message)
    if (index < 0) continue
    if (reader !== member && index >= talk.messages.length - talk.unread) talk.unread--
    talk.messages.splice(index, 1)
    for (const phone of reader.phones) phone.hear('MESSAGE_REVOKED', [messageFor(reader, message)])
    announceTalks(reader)
  }
}

/** A page of a talk, in the order of writing; the next one holds what is older. */
export function history(member: Member, conversationID: string, before = '', count = 15) {
  const messages = member.talks.get(conversationID)?.messages ?? []
  const end = before ? messages.findIndex(({ ID }) => ID === before) : messages.length
  const start = Math.max(0, end - count)
  return {
    messageList: messages.slice(start, Math.max(0, end)).map(message => messageFor(member, message)),
    nextReqMessageID: start > 0 ? messages[start]!.ID : '',
    isCompleted: start <= 0,
  }
}

/** How far somebody has heard who signs in only now. */
export const latestOrder = (): number => lastOrder

/** What came in while a phone had no connection. */
export const missedSince = (member: Member, order: number): Message[] =>
  [...member.talks.values()]
    .flatMap(({ messages }) => messages.filter(message => message.order > order && message.from !== member.id))
    .toSorted((a, b) => a.order - b.order)
