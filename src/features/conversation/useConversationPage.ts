import { computed, inject, markRaw, onScopeDispose, provide, reactive, ref, shallowRef, watch, type InjectionKey } from 'vue'
import {
  getConversationHistorySession,
  getConversationLogList,
  getExecuteTaskHistorySession,
  isSecretaryTalk,
} from '@/api/conversations'
import { fieldsOf, numberOf, textOf } from '@/core/answer'
import { appEvents } from '@/core/events'
import { isLoggedIn, onSessionEnd } from '@/core/session'
import { toastError } from '@/core/toasts'
import { translateText } from '@/i18n'
import { showOverlay, showToast } from '@/platform/feedback'
import { onPageHide, onPageShow } from '@/platform/pages'
import { storage } from '@/platform/storage'
import type { AgentCommonSocket } from '@/realtime/agentCommonSocket'
import type { AgentCommonFrame } from '@/realtime/agentVocabulary'
import { getAgentCommonSocket } from '@/realtime/channels'
import { takingAll } from '@/realtime/listeners'
import { createConversation } from './conversation'
import { openStoredConversation, type StoredConversation } from './openStoredConversation'
import { filterConversationContents } from './records'
import { messagesOfRecords } from './storedMessages'
import { startTurn } from './turn'
import type { Conversation, ConversationPage, ConversationRules, Draft, StoredEntry } from './types'
import { emptyDraft, encodeUserMessage, partsOfDraft } from './userMessage'
import { endWelcome } from './welcome'

/** The proactive secretary always talks in the same conversation. */
export const SECRETARY_MEMORY_ID = '9999'

/** How long the server may be at an answer, in milliseconds. */
const PATIENCE = 300_000

/** Conversations that were left while something went on in them. Opened again, they are shown as they are. */
const leftRunning = new Map<string, Conversation>()
onSessionEnd(() => leftRunning.clear())

const isRunning = (conversation?: Conversation): boolean =>
  !!conversation && (conversation.activities.size > 0 || conversation.isBehind)

const pageKey: InjectionKey<ConversationPage> = Symbol('conversation page')
export const useConversationPage = (): ConversationPage => inject(pageKey)!

/** Makes the calling page an AI page that follows these rules. */
export function provideConversationPage(rules: ConversationRules): ConversationPage {
  const shown = shallowRef(createConversation(rules.fixedId))
  const draft = reactive(emptyDraft())
  const isInFront = ref(false)

  // What the agent pushes goes to the conversation on the screen, for which alone a channel is open.

  let channel: AgentCommonSocket | undefined
  let stopListening = () => {}
  function listen() {
    stopListening()
    if (!isLoggedIn()) return
    channel = getAgentCommonSocket(undefined, shown.value.id)
    stopListening = channel.on('message', takingAll(take))
    if (!channel.isActive) channel.connect()
  }
  function take(frame: AgentCommonFrame) {
    const data = frame.data ?? frame
    const type = numberOf(frame.type) || numberOf(fieldsOf(data).type)
    rules.pushes[type]?.({ type, data, frame }, shown.value)
  }
  onScopeDispose(appEvents.on('globalExecutionUpdate', record => take({ type: record.type, data: record })))
  onScopeDispose(() => channel?.close())

  // Another AI page may have taken the channels while it was in front.
  onPageShow(() => {
    isInFront.value = true
    listen()
  })
  onPageHide(() => (isInFront.value = false))

  // Which conversation is shown

  let openings = 0
  const modes = new Map<string, Conversation>()
  function show(conversation: Conversation) {
    modes.clear()
    bringUp(conversation)
  }
  function switchMode(mode: string) {
    if (mode === page.mode) return
    modes.set(page.mode, shown.value)
    page.mode = mode
    bringUp(modes.get(mode) ?? createConversation())
  }
  function bringUp(conversation: Conversation) {
    openings++
    const left = shown.value
    leftRunning.set(left.id, left)
    for (const known of leftRunning.values()) if (!isRunning(known)) leftRunning.delete(known.id)
    shown.value = conversation
    storage.set(rules.idKey ?? 'currentMemoryId', conversation.id)
    if (isInFront.value) listen()
  }
  storage.set(rules.idKey ?? 'currentMemoryId', shown.value.id)

  async function fetchStored({ id = '', executeTaskId }: StoredEntry) {
    const session = await (executeTaskId ? getExecuteTaskHistorySession(executeTaskId) : getConversationHistorySession(id, true))
    return { ...session, contents: filterConversationContents(session.contents) }
  }
  async function open(entry: StoredEntry) {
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
      if (!rules.shows(stored)) {
        openStoredConversation(stored)
        return undefined
      }
      showStored(stored)
      return stored
    } catch (failure) {
      if (opening === openings) toastError(failure, '加载会话内容失败')
      return undefined
    } finally {
      endOverlay()
    }
  }
  function showStored({ memoryId, id = '', title = '', contents }: StoredConversation) {
    const known = shown.value.id === memoryId ? shown.value : leftRunning.get(memoryId)
    const conversation = isRunning(known) ? known! : createConversation(memoryId, messagesOfRecords(contents, rules.records))
    show(Object.assign(conversation, { logId: id, title }))
  }

  async function reload(waitsForAnswer = false) {
    const conversation = shown.value
    conversation.logId ||= (await getConversationLogList()).find(entry => entry.memoryId === conversation.id)?.id ?? ''
    if (!conversation.logId) return
    const { contents } = await fetchStored({ id: conversation.logId })
    const stored = messagesOfRecords(contents, rules.records)
    // An answer may have begun meanwhile.
    if (conversation.activities.size || (waitsForAnswer && stored.at(-1)?.role === 'user')) return
    conversation.sync(stored)
    conversation.isBehind = false
  }
  // The server is at an answer that nobody follows here any more.
  watch(
    () => isInFront.value && shown.value.isBehind,
    (isBehind, _, onCleanup) => {
      if (!isBehind) return
      const since = Date.now()
      const look = () => void reload(Date.now() - since < PATIENCE).catch(() => undefined)
      const looking = setInterval(look, 3000)
      onCleanup(() => clearInterval(looking))
      look()
    },
  )

  // Asking

  const activities = () => [...shown.value.activities]

  /** False when nothing can be asked now; the user has then been told why. */
  function submit(given: Draft, endsAnswer = false): boolean {
    const inTheWay = activities().filter(({ refusal }) => refusal)
    const refusal = rules.refuse?.(given) ?? inTheWay.find(({ stop }) => !endsAnswer || !stop)?.refusal
    if (refusal) showToast(refusal)
    if (refusal !== undefined) return false

    // The server may finish the answer to the question before.
    for (const { stop } of inTheWay) stop?.({ leaveRunning: true })
    const conversation = shown.value
    endWelcome(conversation)
    conversation.suggestions = []
    conversation.statusLine = ''
    listen()
    conversation.add({ role: 'user', parts: partsOfDraft(given) })
    startTurn(conversation, { text: encodeUserMessage(given) }, rules)
    rules.onSend?.(given)
    return true
  }

  const page: ConversationPage = reactive({
    conversation: shown,
    draft,
    cards: rules.cards && markRaw(rules.cards),
    mode: '',
    switchMode,
    canStop: computed(() => activities().some(({ stop }) => stop)),
    send() {
      if (encodeUserMessage(draft) && submit({ ...draft }, true)) Object.assign(draft, emptyDraft())
    },
    ask(text: string) {
      const { text: written, quote } = draft
      if (submit({ ...draft, text, quote: '' })) Object.assign(draft, emptyDraft(), { text: written, quote })
    },
    stop() {
      for (const { stop } of activities()) stop?.()
      showToast({ text: translateText('已停止生成'), kind: 'success', duration: 1500 })
    },
    open,
    show,
    reload: () => reload(),
  })
  provide(pageKey, page)
  return page
}
