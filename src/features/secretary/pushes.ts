import { fieldsOf, textOf } from '@/core/answer'
import type { ConversationRules, StoredEntry } from '@/features/conversation/types'
import { AGENT_SOCKET_TYPES } from '@/realtime/agentVocabulary'

type Pushes = ConversationRules['pushes']

/** Adds the word that the secretary has said something by itself: the stored conversation holds it. */
export const withSecretary = (pushes: Pushes, reload: (entry: StoredEntry) => void): Pushes => ({
  ...pushes,
  [AGENT_SOCKET_TYPES.ANALYSIS_PLAN](push, conversation) {
    const { messageid, messageId, recordId, id, executeTaskId, taskId, planning, planing } = fieldsOf(push.data)
    // The plan of an analysis comes as the same push.
    if (planning ?? planing) return pushes[AGENT_SOCKET_TYPES.ANALYSIS_PLAN]?.(push, conversation)
    reload({
      id: textOf(push.data) || textOf(messageid, messageId, recordId, id),
      executeTaskId: textOf(executeTaskId, taskId),
    })
  },
})
