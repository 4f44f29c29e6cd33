import { onScopeDispose, ref, shallowRef, watch } from 'vue'
import {
  getConversationHistorySession,
  getConversationLogList,
  getExecuteTaskHistorySession,
  isSecretaryTalk,
} from '@/api/conversations'
import { textOf } from '@/core/answer'
import { isLoggedIn, onSessionEnd } from '@/core/session'
import { toastError } from '@/core/toasts'
import { translateText } from '@/i18n'
import { showOverlay } from '@/platform/feedback'
import { onPageHide, onPageShow } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { createConversation } from './conversation'
import { openStoredConversation, type StoredConversation } from './openStoredConversation'
import { filterConversationContents } from './records'
import { rebuildMessagesFromHistory } from './storedMessages'
import type { Conversation, ConversationRules, StoredEntry } from './types'
import { usePushes } from './usePushes'

/** The proactive secretary always talks in the same conversation. */
export const SECRETARY_MEMORY_ID = '9999'

/** Conversations that were left while something went on in them. Opened again, they are shown as they are. */
const leftRunning = new Map<string, Conversation>()
onSessionEnd(() => leftRunning.clear())

const isRunning = ({ activities, isBehind }: Conversation): boolean => activities.size > 0 || isBehind

function leave(conversation: Conversation): void {
  if (!isLoggedIn()) return
  leftRunning.set(conversation.id, conversation)
  for (const known of leftRunning.values()) if (!isRunning(known)) leftRunning.delete(known.id)
}

/** How often to look for an answer that nobody follows any more, and how long the server may be at it, in milliseconds. */
const LOOK = 3000
const PATIENCE = 300_000

async function fetchStored({ id = '', executeTaskId }: StoredEntry) {
  const session = await (executeTaskId ? getExecuteTaskHistorySession(executeTaskId) : getConversationHistorySession(id, true))
  return { ...session, contents: filterConversationContents(session.contents) }
}

/** The conversation on an AI page's screen, and the ways to another one. */
export function useShownConversation(rules: ConversationRules) {
  const shown = shallowRef(createConversation(rules.fixedId))
  const isInFront = ref(false)
  const listen = usePushes(shown, rules.pushes)
  let openings = 0

  watch(shown, ({ id }) => storage.set(rules.idKey ?? 'currentMemoryId', id), { immediate: true })
  onPageShow(() => {
    isInFront.value = true
    listen()
  })
  onPageHide(() => (isInFront.value = false))
  onScopeDispose(() => leave(shown.value))

  function show(conversation: Conversation) {
    openings++
    if (conversation !== shown.value) leave(shown.value)
    shown.value = conversation
    if (isInFront.value) listen()
  }

  function showStored({ memoryId, id = '', title = '', contents }: StoredConversation) {
    const known = [shown.value, ...leftRunning.values()].find(one => one.id === memoryId && isRunning(one))
    const conversation = known ?? createConversation(memoryId, rebuildMessagesFromHistory(contents, rules.records))
    show(Object.assign(conversation, { logId: id, title }))
  }

  async function open(entry: StoredEntry): Promise<StoredConversation | undefined> {
    const opening = ++openings
    const endOverlay = showOverlay(translateText('加载会话中...'))
    try {
      const session = await fetchStored(entry)
      // The user has chosen another one meanwhile.
      if (opening !== openings) return undefined
      const memoryId = isSecretaryTalk(session)
        ? SECRETARY_MEMORY_ID
        : textOf(session.memoryId, entry.memoryId, entry.id, entry.executeTaskId)
      const stored: StoredConversation = { ...entry, ...session, memoryId }
      if (rules.shows(stored)) {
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

  async function reload(waitsForAnswer = false) {
    const conversation = shown.value
    conversation.logId ||= (await getConversationLogList()).find(({ memoryId }) => memoryId === conversation.id)?.id ?? ''
    if (!conversation.logId) return
    const { contents } = await fetchStored({ id: conversation.logId })
    const stored = rebuildMessagesFromHistory(contents, rules.records)
    // An answer may have begun meanwhile.
    if (conversation.activities.size || (waitsForAnswer && stored.at(-1)?.role === 'user')) return
    conversation.sync(stored)
    conversation.isBehind = false
  }
  watch(
    () => isInFront.value && shown.value.isBehind,
    (isBehind, _, onCleanup) => {
      if (!isBehind) return
      const since = Date.now()
      const look = () => void reload(Date.now() - since < PATIENCE).catch(() => undefined)
      const looking = setInterval(look, LOOK)
      onCleanup(() => clearInterval(looking))
      look()
    },
  )

  return { shown, listen, show, open, reload }
}
