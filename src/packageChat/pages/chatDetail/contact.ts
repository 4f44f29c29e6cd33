import { fieldsOf, numberOf, parseJson, textOf } from '@/core/answer'
import type { Addressee } from '@/features/chats/outbox'
import type { Page } from '@/platform/pages'

const GROUP = 'GROUP'
const PERSON = 'C2C'

/** Whom the page talks to. */
export interface Peer extends Addressee {
  name: string
  avatar: string
  company: string
}

/** Pages that open a chat name the other side by a record, by the conversation, or by both. Empty `userID`: by neither. */
export function readPeer({ query }: Pick<Page, 'query'>): Peer {
  const given = fieldsOf(parseJson(query.contactData ?? ''))
  const conversationID = query.conversationID ?? ''
  const isGroup = conversationID.startsWith(GROUP)
  const named = conversationID.replace(/^(GROUP|C2C)/, '')
  const userID = textOf(given.userID) || named.trim() || (isGroup ? '' : textOf(query.userID))
  return {
    userID,
    name: textOf(given.name, query.name),
    avatar: textOf(given.avatar, query.avatar),
    company: textOf(given.company, query.company),
    isStranger: given.isStranger === true,
    relationType: numberOf(given.relationType),
    fromTalentHireChat: String(given.fromTalentHireChat).toLowerCase() === 'true',
    currentUserUsername: textOf(given.currentUserUsername),
    isGroup,
    conversationID: (isGroup ? GROUP : PERSON) + userID,
  }
}
