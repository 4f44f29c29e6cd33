import { ref, shallowRef, watch } from 'vue'
import { toastError } from '@/core/toasts'
import { whileLoading } from '@/core/waiting'
import { useSeenNotices } from '@/features/notices/useSeenNotices'
import { onPageHide, onPageShow, usePage } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { livingConversation, noteShown } from './livingConversations'
import { withPrices } from './prices'
import { fetchStored } from './stored/fetchStored'
import { keepOpenCards, openCards } from './stored/openCards'
import { openStoredConversation } from './stored/openStoredConversation'
import { takeStored } from './stored/takeStored'
import { addressOf } from './stored/unsentQuestions'
import type { Conversation, ConversationRules, Message, StoredConversation, StoredEntry } from './types'
import { usePushes } from './usePushes'
import { useStoredNews } from './useStoredNews'

/**
 * The conversation on an AI page's screen, and the ways to another one. `drawing`: resolves when messages can be drawn. `pay`: for an
 * answer whose price the user has agreed to already.
 */
export function useShownConversation(rules: ConversationRules, drawing: Promise<void>, pay: (price: Message) => unknown) {
  const shown = shallowRef(livingConversation(rules.fixedId))
  noteShown(() => shown.value)
  const mode = ref('')
  const modes = new Map<string, Conversation>()
  const isInFront = ref(false)
  const { reload, loading, readStored } = useStoredNews(shown, isInFront, rules)
  const pushes = withPrices(rules.pushes, pay)
  const listen = usePushes(shown, { pushes, records: rules.records }, readStored)
  const page = addressOf(usePage())
  let openings = 0

  /** Whoever else speaks of the conversation that the user is in means that of the page in front, and that one gets the pushes. */
  function follow() {
    if (!isInFront.value) return
    storage.set(rules.idKey ?? 'currentMemoryId', shown.value.id)
    shown.value.page = page
    listen()
  }
  watch([shown, () => shown.value.id], follow, { flush: 'sync' })
  watch(
    () => openCards(shown.value),
    cards => keepOpenCards(shown.value, cards),
  )
  onPageShow(() => {
    isInFront.value = true
    follow()
  })
  onPageHide(() => (isInFront.value = false))
  useSeenNotices(({ id }) =>
    shown.value.messages.some(message =>
      message.parts.some(part => 'task' in part && part.task?.id === String(id) && !rules.leavesOut?.(part, message)),
    ),
  )

  function show(conversation: Conversation) {
    openings++
    shown.value = conversation
  }

  /** Where the page has a conversation of its own, all is asked there. Answers whether another one had to make room. */
  function returnToOwn(): boolean {
    if (!rules.fixedId || shown.value.id === rules.fixedId) return false
    show(livingConversation(rules.fixedId))
    reload()
    return true
  }

  function showStored(stored: StoredConversation) {
    const { memoryId, id, title, time, contents } = stored
    const conversation = livingConversation(memoryId)
    takeStored(conversation, contents, rules, time)
    conversation.logId = id || conversation.logId
    conversation.title = title || conversation.title
    modes.clear()
    show(conversation)
  }

  async function open(entry: StoredEntry): Promise<StoredConversation | undefined> {
    const opening = ++openings
    try {
      const stored = await whileLoading(
        () => Promise.all([fetchStored(entry), drawing]).then(([found]) => found),
        '加载会话中...',
      )
      // The user has gone elsewhere, chosen another one meanwhile, or chosen to stay here.
      if (!stored || opening !== openings) return undefined
      if (entry.contents || rules.shows(stored)) {
        showStored(stored)
        return stored
      }
      openStoredConversation(stored)
    } catch (failure) {
      if (opening === openings) toastError(failure, '加载会话内容失败')
    }
  }

  return {
    shown,
    mode,
    follow,
    open,
    reload,
    loading,
    returnToOwn,
    startAnew() {
      modes.clear()
      show(livingConversation())
    },
    switchMode(next: string) {
      if (next === mode.value) return
      modes.set(mode.value, shown.value)
      mode.value = next
      show(modes.get(next) ?? livingConversation())
      modes.delete(next)
    },
  }
}
