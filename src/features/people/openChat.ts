import { openPage, pageUrl } from '@/platform/pages'

/** How two people who are no friends met, as the server keeps it. */
export const RELATION_TYPES = Object.freeze({ RECRUITMENT: 1, BUSINESS_ITEM: 2, STRANGER: 3 })

export interface ChatPartner {
  /** The chat service's own name of the conversation; without it, the one-to-one chat with `userID`. */
  conversationID?: string
  userID: string
  name?: string
  avatar?: string
  company?: string
  isStranger?: boolean
  relationType?: number
}

const GROUP = 'GROUP'

/** Opens the chat with a person, or with the group that the conversation belongs to. */
export function openChat({ userID, conversationID = `C2C${userID}`, name = '', avatar = '', ...relation }: ChatPartner): boolean {
  const isGroup = conversationID.startsWith(GROUP)
  const id = isGroup ? conversationID.slice(GROUP.length) : userID
  const contact = { userID: id, name, avatar, ...(!isGroup && relation) }
  return openPage(
    pageUrl('/packageChat/pages/chatDetail', {
      conversationID,
      conversationType: isGroup ? 'GROUP' : 'C2C',
      userID: id,
      name,
      contactData: JSON.stringify(contact),
    }),
  )
}
