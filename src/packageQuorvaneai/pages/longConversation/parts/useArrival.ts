import { watch, type Ref } from 'vue'
import { getExecutionRecordList } from '@/api/executionRecords'
import { getConversationLogList, isSecretaryTalk } from '@/api/conversations'
import { isLoggedIn } from '@/core/session'
import { useAttachments } from '@/features/attachments/useAttachments'
import { createConversation } from '@/features/conversation/conversation'
import { takeHandOffs } from '@/features/conversation/handOff'
import type { ConversationPage } from '@/features/conversation/types'
import type { Decision } from '@/features/decisions/useDecision'
import { translateText } from '@/i18n'
import { onPageShow, usePage } from '@/platform/pages'
import { findLastSession } from './lastSession'

interface Screen {
  page: ConversationPage
  open: (entry: Parameters<ConversationPage['open']>[0]) => Promise<boolean>
  showMessage: (index: number) => void
  isDeepThinking: Ref<boolean>
  decision: Decision
}

/** Takes the user to what other pages have sent them here for, else to where they left off. */
export function useArrival({ page, open, showMessage, isDeepThinking, decision }: Screen): void {
  const { executeTaskId, taskId = executeTaskId, autoCreditCompany } = usePage().query
  let isFirst = true

  onPageShow(() => {
    const isSent = takeWhatWasSent()
    if (isFirst && !isSent && isLoggedIn()) void restore().catch(() => undefined)
    isFirst = false
  })

  /** False when nobody has sent the user for anything. */
  function takeWhatWasSent(): boolean {
    const left = takeHandOffs(
      'pendingSelectConversation',
      'quorvaneMode',
      'quorvaneDeepDebateSelected',
      'pendingDecisionTypeForLongConversation',
      'navigateToQuorvane',
      'publishMode',
      'pendingImagesForLongConversation',
      'pendingFilesForLongConversation',
      'pendingLocalFilesForLongConversation',
      'pendingMessageForLongConversation',
      'autoSendTeamCreatedMessage',
      'autoSendTeamUpdatedMessage',
    )
    const { draft } = page
    const entry = left.pendingSelectConversation
    if (entry?.id) {
      decision.choose('')
      void open(entry)
    } else if (left.navigateToQuorvane) page.show(createConversation())

    const mode = left.quorvaneMode
    if (mode) {
      page.switchMode(mode)
      isDeepThinking.value = mode === 'deep-thinking-plus'
    }
    if (left.pendingDecisionTypeForLongConversation) decision.choose(left.pendingDecisionTypeForLongConversation)
    draft.images = [...new Set([...draft.images, ...(left.pendingImagesForLongConversation ?? [])])]
    const files = left.pendingFilesForLongConversation ?? []
    draft.files.push(...files.filter(({ url }) => !draft.files.some(known => known.url === url)))
    const localFiles = left.pendingLocalFilesForLongConversation ?? []
    if (localFiles.length) void useAttachments(draft).uploadDocuments(localFiles)
    const question =
      left.pendingMessageForLongConversation ??
      (isFirst && autoCreditCompany ? translateText('查{name}的征信', { name: autoCreditCompany }) : '')
    if (question) sendWhenFree(question)
    return Object.keys(left).length > 0 || !!question
  }

  /** The question stands in the composer until the answer before it is over. */
  function sendWhenFree(question: string) {
    page.draft.text = question
    if (!page.canStop) return page.send()
    const stop = watch(
      () => page.canStop,
      () => {
        stop()
        page.send()
      },
    )
  }

  async function restore() {
    if (taskId) return openTask(taskId)
    const { restoreLastLongConversationOnBack: isBack } = takeHandOffs('restoreLastLongConversationOnBack')
    const last = isBack ? await findLastSession() : undefined
    const entry = last ?? (await getConversationLogList()).find(isSecretaryTalk)
    if (entry && !page.conversation.messages.length) await open(entry)
  }

  /** The conversation that a background task came out of, at the card of the task. */
  async function openTask(id: string) {
    const records = await getExecutionRecordList().catch(() => [])
    const record = records.find(known => known.id === id)
    const isOpen = await open({ executeTaskId: id, memoryId: record?.memoryId })
    if (isOpen && record?.cardIndex) showMessage(record.cardIndex - 1)
  }
}
