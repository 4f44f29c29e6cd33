import { onScopeDispose, ref, shallowRef, watch } from 'vue'
import { toastError } from '@/core/toasts'
import { useAction } from '@/core/useAction'
import { useSeenTasks } from '@/features/notices/useSeenTasks'
import { showOverlay } from '@/platform/feedback'
import { onPageHide, onPageShow } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { createConversation } from './conversation'
import { findLivingConversation, holdConversations, knowsMoreThanServer } from './livingConversations'
import { openStoredConversation, type StoredConversation } from './openStoredConversation'
import { fetchStored, findLogId } from './fetchStored'
import { rebuildMessagesFromHistory } from './storedMessages'
import { PATIENCE } from './turn'
import type { Conversation, ConversationRules, StoredEntry } from './types'
import { usePushes } from './usePushes'

/** How often to look for an answer that nobody follows any more, in milliseconds. */
const LOOK = 3000

const livingConversation = (id?: string) => (id && findLivingConversation(id)) || createConversation(id)

/** The conversation on an AI page's screen, and the ways to another one. */
export function useShownConversation(rules: ConversationRules) {
  const shown = shallowRef(livingConversation(rules.fixedId))
  const mode = ref('')
  const modes = new Map<string, Conversation>()
  const isInFront = ref(false)
  const listen = usePushes(shown, rules.pushes)
  let openings = 0

  onScopeDispose(holdConversations(() => [shown.value, ...modes.values()]))

  /** Whoever else speaks of the conversation that the user is in means that of the page in front. */
  function follow() {
    if (!isInFront.value) return
    storage.set(rules.idKey ?? 'currentMemoryId', shown.value.id)
    listen()
  }
  watch([shown, () => shown.value.id], follow, { flush: 'sync' })
  onPageShow(() => {
    isInFront.value = true
    follow()
  })
  onPageHide(() => (isInFront.value = false))
  useSeenTasks(() =>
    shown.value.messages.flatMap(message =>
      message.parts.flatMap(part => ('task' in part && part.task && !rules.leavesOut?.(part, message) ? part.task.id : [])),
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
    if (!knowsMoreThanServer(conversation)) {
      conversation.sync(rebuildMessagesFromHistory(contents, rules.records, rules.restore))
      const until = (time || Date.now()) + PATIENCE
      const isAsked = conversation.messages.at(-1)?.role === 'user'
      conversation.missing = isAsked && until > Date.now() ? { until } : undefined
    }
    conversation.logId = id || conversation.logId
    conversation.title = title || conversation.title
    modes.clear()
    show(conversation)
  }

  async function open(entry: StoredEntry): Promise<StoredConversation | undefined> {
    const opening = ++openings
    const endOverlay = showOverlay('加载会话中...')
    try {
      const stored = await fetchStored(entry)
      // The user has chosen another one meanwhile.
      if (opening !== openings) return undefined
      if (entry.contents || rules.shows(stored)) {
        showStored(stored)
        return stored
      }
      openStoredConversation(stored)
    } catch (failure) {
      if (opening === openings) toastError(failure, '加载会话内容失败')
    } finally {
      endOverlay()
    }
  }

  /** The server may have stored something new, and may have said where. */
  const news = shallowRef<StoredEntry>()
  const reload = (entry?: StoredEntry) => void (news.value = { ...news.value, ...entry })

  async function refresh(entry: StoredEntry) {
    const conversation = shown.value
    const id = entry.id || conversation.logId || (await findLogId(conversation.id))
    if (!id && !entry.executeTaskId) return
    const { memoryId, contents } = await fetchStored({ ...entry, id, memoryId: conversation.id })
    if (memoryId !== conversation.id) return
    conversation.logId = id
    // An answer has begun meanwhile: its end comes first.
    if (conversation.activities.size) return reload()
    const stored = rebuildMessagesFromHistory(contents, rules.records, rules.restore)
    const isAnswered = stored.at(-1)?.role === 'ai'
    // The newest answer may still be on its way into the store.
    if (!isAnswered && (conversation.missing || conversation.messages.at(-1)?.role === 'ai')) return
    conversation.sync(stored)
    conversation.missing = undefined
  }
  const refreshing = useAction((entry: StoredEntry) => refresh(entry).catch(() => undefined))
  watch(
    () => (refreshing.running || shown.value.activities.size ? undefined : news.value),
    entry => {
      if (!entry) return
      news.value = undefined
      void refreshing.run(entry)
    },
  )
  watch(
    () => isInFront.value && shown.value.missing,
    (missing, _, onCleanup) => {
      if (!missing) return
      const conversation = shown.value
      const giveUp = () => {
        conversation.missing = undefined
        if (missing.reason) conversation.add({ role: 'ai', parts: [{ kind: 'notice', text: missing.reason }] })
      }
      const looking = setInterval(reload, LOOK)
      const givingUp = setTimeout(giveUp, missing.until - Date.now())
      onCleanup(() => {
        clearInterval(looking)
        clearTimeout(givingUp)
      })
      reload()
    },
  )

  return {
    shown,
    mode,
    listen,
    open,
    reload,
    returnToOwn,
    startAnew() {
      modes.clear()
      show(createConversation())
    },
    switchMode(next: string) {
      if (next === mode.value) return
      modes.set(mode.value, shown.value)
      mode.value = next
      show(modes.get(next) ?? createConversation())
      modes.delete(next)
    },
  }
}
