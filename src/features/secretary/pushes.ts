import { fieldsOf, textOf } from '@/core/answer'
import type { ConversationRules } from '@/features/conversation/types'

type Pushes = ConversationRules['pushes']

/** These, and the word that the secretary has said something by itself: the stored conversation holds it. */
export const withSecretary = (pushes: Pushes, reload: () => void): Pushes => ({
  ...pushes,
  20(push, conversation) {
    const { messageid, messageId, recordId, id, planning, planing } = fieldsOf(push.data)
    // The plan of an analysis comes as the same push.
    if (planning ?? planing) return pushes[20]?.(push, conversation)
    conversation.logId ||= textOf(push.data) || textOf(messageid, messageId, recordId, id)
    reload()
  },
})
