import { onScopeDispose, ref, shallowRef, watch } from 'vue'
import { isLoggedIn } from '@/core/session'
import { toastError } from '@/core/toasts'
import { useLoad } from '@/core/useLoad'
import { whileLoading } from '@/core/waiting'
import { useSeenTasks } from '@/features/notices/useSeenTasks'
import { onNetworkChange } from '@/platform/device'
import { onPageHide, onPageShow } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { livingConversation } from './livingConversations'
import { openStoredConversation, type StoredConversation } from './stored/openStoredConversation'
import { fetchStored, findLogId } from './stored/fetchStored'
import { rebuildMessagesFromHistory } from './stored/storedMessages'
import { failureNotice, PATIENCE } from './turn'
import type { Conversation, ConversationRules, NewMessage, SentQuestion, StoredEntry } from './types'
import { awaitsAnswer } from './stored/endedQuestions'
import { forgetStored, forgetUnsent, missingQuestions } from './stored/unsentQuestions'
import { usePushes } from './usePushes'
import { parseUserMessage, partsOfDraft } from './userMessage'

/** How often to look for an answer that nobody follows any more, in milliseconds. */
const LOOK = 3000

const lastAsked = (messages: readonly NewMessage[]) => messages.findLast(({ role }) => role === 'user')?.sent?.text

/** The conversation on an AI page's screen, and the ways to another one. `drawing`: resolves when messages can be drawn. */
export function useShownConversation(rules: ConversationRules, drawing: Promise<void>) {
  const shown = shallowRef(livingConversation(rules.fixedId))
  const mode = ref('')
  const modes = new Map<string, Conversation>()
  const isInFront = ref(false)
  const listen = usePushes(shown, rules.pushes)
  let openings = 0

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

  /** Says why a question has no answer here, and lets the user ask it again. */
  function offerRetry(conversation: Conversation, { text, prompt, isDebated }: SentQuestion, reason: string, isStored = false) {
    const message = conversation.add({ role: 'ai', parts: [] })
    const question = { text, draft: parseUserMessage(text), prompt, isDebated }
    message.parts.push(failureNotice(reason, message, conversation, question, rules, isStored))
  }

  /** Shows what the server has stored, and waits for the answer that it may still be writing. */
  function take(conversation: Conversation, contents: StoredConversation['contents'], time = Date.now()) {
    const stored = rebuildMessagesFromHistory(contents, rules.records, rules.restore)
    const known = new Set(conversation.messages)
    conversation.sync(stored)
    const last = conversation.messages.at(-1)
    const until = time + PATIENCE
    if (stored.at(-1)?.role === 'ai' && lastAsked(stored) === lastAsked(conversation.messages)) conversation.missing = undefined
    // The phone knows itself what has become of its own questions.
    else if (last?.role === 'user' && !known.has(last) && until > Date.now() && awaitsAnswer(conversation))
      conversation.missing = { until }

    forgetStored(conversation.id, stored)
    for (const asked of missingQuestions(conversation)) {
      conversation.add({ role: 'user', parts: partsOfDraft(parseUserMessage(asked.text)), sent: asked })
      offerRetry(conversation, asked, '这个问题还没有发出去。')
    }
  }

  function showStored(stored: StoredConversation) {
    const { memoryId, id, title, time, contents } = stored
    const conversation = livingConversation(memoryId)
    if (!conversation.activities.size) take(conversation, contents, time)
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
    if (conversation.activities.size) reload()
    else take(conversation, contents)
  }
  const loading = useLoad(async (entry: StoredEntry = {}) => {
    if (isLoggedIn()) await refresh(entry)
    return true
  })
  watch(
    () => (loading.loading || shown.value.activities.size ? undefined : news.value),
    entry => {
      if (!entry) return
      news.value = undefined
      void loading.run(entry)
    },
  )
  // What did not come is tried again once there has been an answer, or there is a line again.
  watch(
    () => shown.value.activities.size,
    size => !size && loading.failed && reload(),
  )
  onScopeDispose(onNetworkChange(isOnline => isOnline && loading.failed && reload()))
  watch(
    () => isInFront.value && shown.value.missing,
    (missing, _, onCleanup) => {
      if (!missing) return
      const conversation = shown.value
      const giveUp = () => {
        conversation.missing = undefined
        const asked = conversation.messages.findLast(({ role }) => role === 'user')?.sent
        if (asked) offerRetry(conversation, asked, missing.reason ?? '请求超时，请检查网络连接后重试。', true)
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
    loading,
    returnToOwn,
    startAnew() {
      forgetUnsent(shown.value)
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
