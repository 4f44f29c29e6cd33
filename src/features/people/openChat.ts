import type { Person } from '@/api/im'
import { RELATION_TYPES } from '@/im/relationTypes'
import { openPage, pageUrl } from '@/platform/pages'

export { RELATION_TYPES }

/** The other side of a chat, as the chat page is told of it. */
export interface ChatContactData {
  /** The person's id, or that of a group. */
  userID: string
  name?: string
  avatar?: string
  company?: string
  isStranger?: boolean
  relationType?: number
  /** The two talk about a job. */
  fromTalentHireChat?: boolean
  /** The user's own id, as the recruitment service knows it. */
  currentUserUsername?: string
}

export interface ChatTarget extends ChatContactData {
  /** The chat service's own name of the conversation; without it, the one-to-one chat with `userID`. */
  conversationID?: string
  /** The first words of a chat about a job, when nothing was said yet: to an employer or to a candidate. */
  greeting?: 'job' | 'resume'
}

const GROUP = 'GROUP'

/** Opens the chat with a person, or with the group that the conversation belongs to. */
export function openChat(
  { userID, conversationID = `C2C${userID}`, greeting, name = '', avatar = '', ...more }: ChatTarget,
  open: (url: string) => boolean = openPage,
): boolean {
  const isGroup = conversationID.startsWith(GROUP)
  const id = isGroup ? conversationID.slice(GROUP.length) : userID
  const contact: ChatContactData = { userID: id, name, avatar, ...(!isGroup && more) }
  return open(
    pageUrl('/packageChat/pages/chatDetail', {
      conversationID,
      conversationType: isGroup ? 'GROUP' : 'C2C',
      userID: id,
      name,
      ...(greeting && { type: greeting }),
      contactData: JSON.stringify(contact),
    }),
  )
}

/** Opens the chat in which somebody has written. A group goes by its own name, never by that of whoever writes there. */
export const openChatOfSender = ({ userID, conversationID, name, avatar }: ChatTarget): boolean =>
  openChat({
    userID,
    conversationID,
    ...(!conversationID?.startsWith(GROUP) && { name, avatar }),
    company: '',
    isStranger: true,
    relationType: RELATION_TYPES.STRANGER,
  })

type Named = Pick<Person, 'id' | 'name' | 'avatar'>

export const openChatWith = ({ id, name, avatar }: Named): boolean => openChat({ userID: id, name, avatar })

/** Shows what somebody tells of themselves, and what they are to the user. */
export const openPerson = ({ id, name, avatar }: Named): boolean =>
  openPage(pageUrl('/packageChat/pages/friendDetail', { userId: id, nick: name, avatar }))
