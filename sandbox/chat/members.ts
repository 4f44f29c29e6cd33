import { randomUUID } from 'node:crypto'
import { LOCAL_APP_ID, type ImMessage } from '@/im/sdk'
import { accounts, perAccount, type Account } from '../world'

/** A refusal of the chat service. */
export class ChatError extends Error {
  constructor(
    readonly code: number,
    message: string,
  ) {
    super(message)
  }
}

/** A message as it stands in everybody's talk; who reads it decides on the rest. */
export interface Message extends Omit<ImMessage, 'flow' | 'conversationID' | 'nick' | 'avatar'> {
  /** Counts all that is ever sent, so that a phone can say how far it has heard. */
  order: number
}

export interface Phone {
  /** `order` is that of the message that the event brings. */
  hear(event: string, data: unknown, order?: number): void
  /** The connection breaks. */
  drop(): void
}

export interface Talk {
  messages: Message[]
  unread: number
}

export interface Member {
  account: Account
  /** The chat service's id of the person: the phone number. */
  id: string
  /** Proves to the chat service who signs in. */
  signature: string
  /** What the person says of themselves. */
  motto: string
  gender: string
  position: string
  friends: Map<Member, { remark: string }>
  blocked: Set<Member>
  /** What was said, by the chat service's name of the conversation, as this person sees it. */
  talks: Map<string, Talk>
  /** The phones on which the person is signed in to the chat service. */
  phones: Set<Phone>
  /** Speaks by itself while nobody is signed in as this person. */
  answers?: readonly string[]
}

export const memberOf = perAccount<Member>(account => ({
  account,
  id: account.phone,
  signature: randomUUID(),
  motto: '',
  gender: '',
  position: '',
  friends: new Map(),
  blocked: new Set(),
  talks: new Map(),
  phones: new Set(),
}))

/** The credentials with which an account signs in to the chat service. */
export function chatCredentials(account: Account) {
  const { id, signature } = memberOf(account)
  return { appId: LOCAL_APP_ID, userID: id, userSig: signature, nickName: account.name }
}

const byId = new Map<string, Member>()
let indexed = 0

/** The person behind any of the ids that the app knows of an account. */
export function findMember(id: unknown): Member | undefined {
  for (; indexed < accounts.length; indexed++) {
    const account = accounts[indexed]!
    for (const name of [account.phone, account.id, account.id + 50_000]) byId.set(String(name), memberOf(account))
  }
  return byId.get(String(id ?? ''))
}

export function requireMember(id: unknown): Member {
  const member = findMember(id)
  if (!member) throw new ChatError(70107, '用户不存在')
  return member
}

export interface Group {
  id: string
  name: string
  avatar: string
  kind: string
  notice: string
  members: Map<Member, { role: 'Owner' | 'Admin' | 'Member'; nameCard: string }>
}

export const groups = new Map<string, Group>()

export function requireGroup(id: unknown, member?: Member): Group {
  const group = groups.get(String(id))
  if (!group || (member && !group.members.has(member))) throw new ChatError(10010, '群组不存在，或您不在群里')
  return group
}

export const groupsOf = (member: Member): Group[] => [...groups.values()].filter(({ members }) => members.has(member))

/** Tells every phone of these people. */
export function tell(members: Iterable<Member>, event: string, data: unknown = {}): void {
  for (const member of members) for (const phone of member.phones) phone.hear(event, data)
}

export interface FriendRequest {
  id: number
  from: Member
  to: Member
  greeting: string
  time: number
  status: 'Pending' | 'Accepted' | 'Rejected' | 'Ignored'
}

export const requests: FriendRequest[] = []

/** How people who are no friends met: "from>to" and the kind of meeting. */
export const relations = new Map<string, number>()
export const relationKey = (from: Member, to: Member): string => `${from.id}>${to.id}`
