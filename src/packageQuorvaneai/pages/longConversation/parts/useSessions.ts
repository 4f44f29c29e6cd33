import { computed, type Ref } from 'vue'
import { createConversation } from '@/features/conversation/conversation'
import type { ConversationPage, StoredEntry } from '@/features/conversation/types'
import { SECRETARY_MEMORY_ID } from '@/features/conversation/useShownConversation'
import { emptyDraft, isEmptyDraft } from '@/features/conversation/userMessage'
import type { Decision } from '@/features/decisions/useDecision'
import { translateText } from '@/i18n'
import { confirm, showToast } from '@/platform/feedback'

/** How the history marks conversations that think deeply. */
export const DEEP_THINKING = 6

/** The user's ways from one conversation to another. */
export function useSessions(page: ConversationPage, isDeepThinking: Ref<boolean>, decision: Decision) {
  const title = computed(() => {
    const { id, title } = page.conversation
    return id === SECRETARY_MEMORY_ID ? translateText('硅基秘书') : title || translateText('对话·决策')
  })

  async function open(entry: StoredEntry): Promise<boolean> {
    const stored = await page.open(entry)
    if (!stored) return false
    page.draft.quote = ''
    decision.choose('')
    isDeepThinking.value = stored.selectedType === DEEP_THINKING
    page.mode = isDeepThinking.value ? 'deep-thinking-plus' : 'deep-thinking'
    return true
  }

  function begin() {
    Object.assign(page.draft, emptyDraft())
    page.mode = 'deep-thinking-plus'
    page.show(createConversation())
  }

  return {
    title,
    open,
    async select(entry: StoredEntry) {
      if (!(await open(entry))) return
      const isSecretary = page.conversation.id === SECRETARY_MEMORY_ID
      const mode = translateText(isDeepThinking.value ? '深度思考' : isSecretary ? '硅基秘书' : '默认会话')
      showToast({ text: translateText('已切换到{mode}模式', { mode }), duration: 1500 })
    },
    async confirmNewSession() {
      const isFresh = page.conversation.messages.every(({ origin }) => origin === 'welcome') && isEmptyDraft(page.draft)
      if (isFresh) return showToast(translateText('已经在新会话中'))
      const isSure = await confirm({
        title: translateText('新建会话'),
        text: translateText('确定要开始新的会话吗？当前会话内容将被清空。'),
      })
      if (!isSure) return
      begin()
      showToast({ text: translateText('新会话已创建'), kind: 'success', duration: 1500 })
    },
    /** The conversation on the screen was deleted. */
    leaveDeleted() {
      for (const { stop } of page.conversation.activities) stop?.()
      begin()
    },
  }
}
