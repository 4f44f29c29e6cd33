import { ref, type Ref } from 'vue'
import { getConversationLogList, isSecretaryTalk } from '@/api/conversations'
import { getExecutionRecordList } from '@/api/executionRecords'
import { isLoggedIn } from '@/core/session'
import { sendWhenIdle, takeHandOffs, takeOver } from '@/features/conversation/handOff'
import { isNew } from '@/features/conversation/livingConversations'
import { fetchStored } from '@/features/conversation/stored/fetchStored'
import { messageAt } from '@/features/conversation/stored/identity'
import { findUnsentTalk } from '@/features/conversation/stored/unsentQuestions'
import type { ConversationPage } from '@/features/conversation/types'
import type { Decision } from '@/features/decisions/useDecision'
import { onPageShow, usePage } from '@/platform/pages'
import { inTime } from '@/platform/pause'
import { findLastSession } from './lastSession'

/** How long the examples wait for a conversation that may take their place, in milliseconds. */
const BRIEF = 1000

interface Screen {
  talk: ConversationPage
  showMessage: (index: number) => void
  isDeepThinking: Ref<boolean>
  isDeepDebate: Ref<boolean>
  decision: Decision
}

/** Takes the user to what other pages have sent them here for, else to where they left off. Answers whether that is about to open. */
export function useArrival({ talk, showMessage, isDeepThinking, isDeepDebate, decision }: Screen): Readonly<Ref<boolean>> {
  const page = usePage()
  const { query, isLinked } = page
  const { executeTaskId, taskId = executeTaskId, autoCreditCompany, startsAnew } = query
  let isFirst = true
  const isArriving = ref(isLoggedIn())

  onPageShow(() => {
    // What was left waits until somebody has signed in.
    if (!isLoggedIn()) return
    // Left for pages that help to publish or build teams: the conversation stays.
    takeHandOffs('navigateToQuorvane', 'publishMode', 'autoSendTeamCreatedMessage', 'autoSendTeamUpdatedMessage')
    const { restoreLastLongConversationOnBack: isBack } = takeHandOffs('restoreLastLongConversationOnBack')
    const isSent = takeWhatWasSent()
    const restoring = isFirst && !isSent && !startsAnew && restore(isBack)
    isFirst = false
    void inTime<unknown>(BRIEF, restoring).then(() => (isArriving.value = false))
  })

  /** False when nobody has sent the user for anything. */
  function takeWhatWasSent(): boolean {
    const left = takeHandOffs(
      'pendingSelectConversation',
      'quorvaneMode',
      'quorvaneDeepDebateSelected',
      'pendingDecisionTypeForLongConversation',
      'pendingImagesForLongConversation',
      'pendingFilesForLongConversation',
      'pendingLocalFilesForLongConversation',
      'pendingMessageForLongConversation',
    )
    if (left.pendingMessageForLongConversation) talk.setAside()
    if (left.quorvaneMode) isDeepThinking.value = left.quorvaneMode === 'deep-thinking-plus'
    if (left.quorvaneDeepDebateSelected) isDeepDebate.value = true
    if (left.pendingDecisionTypeForLongConversation) decision.choose(left.pendingDecisionTypeForLongConversation)
    // A question from another page says itself whether it wants a document.
    if (left.pendingMessageForLongConversation) decision.wantsDocument = false
    void takeOver(talk, left)
    // Where the page was only loaded anew, it has been asked.
    const company = isFirst && !isLinked && !left.pendingMessageForLongConversation && autoCreditCompany
    if (company) sendWhenIdle(talk, { text: /* sent */ `查${company}的征信` })
    return Object.keys(left).length > 0 || !!company
  }

  async function restore(isBack = false) {
    if (taskId) return openTask(taskId)
    const found = taken()
    const entry =
      (isBack && (await findLastSession())) ||
      (await findUnsentTalk(page)) ||
      (await getConversationLogList()).find(isSecretaryTalk)
    // Nobody has asked for it: the page can be used until it is there.
    const stored = entry && taken() === found && (await fetchStored(entry))
    if (stored && taken() === found) await talk.open(stored)
  }

  /** What the user has begun here: whoever was quicker than the line stays. */
  const taken = () =>
    JSON.stringify([
      talk.draft,
      talk.conversation.key,
      isNew(talk.conversation),
      isDeepThinking.value,
      isDeepDebate.value,
      decision.chosen,
    ])

  /** The conversation that a background task came out of, at the card of the task. */
  async function openTask(id: string) {
    const records = await getExecutionRecordList().catch(() => [])
    const record = records.find(known => known.id === id)
    const isOpen = await talk.open({ executeTaskId: id, memoryId: record?.memoryId })
    const { conversation } = talk
    const card = isOpen && record?.cardIndex ? messageAt(conversation, record.cardIndex) : undefined
    if (card) showMessage(conversation.messages.indexOf(card))
  }

  return isArriving
}
