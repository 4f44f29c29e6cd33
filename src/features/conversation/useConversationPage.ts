import { computed, inject, markRaw, provide, reactive, type InjectionKey } from 'vue'
import { translateText } from '@/i18n'
import { showToast } from '@/platform/feedback'
import { createConversation } from './conversation'
import { startTurn } from './turn'
import type { Conversation, ConversationPage, ConversationRules, Draft, StoredEntry } from './types'
import { emptyDraft, encodeUserMessage, isEmptyDraft, partsOfDraft } from './userMessage'
import { useShownConversation } from './useShownConversation'
import { endWelcome } from './welcome'

const pageKey: InjectionKey<ConversationPage> = Symbol('conversation page')
export const useConversationPage = (): ConversationPage => inject(pageKey)!

/** Makes the calling page an AI page that follows these rules. */
export function provideConversationPage(rules: ConversationRules): ConversationPage {
  const { shown, listen, show, open, reload } = useShownConversation(rules)
  const draft = reactive(emptyDraft())
  const modes = new Map<string, Conversation>()
  const activities = () => [...shown.value.activities]

  /** Leaves `rest` to be written on. False when nothing can be asked now; the user has then been told why. */
  function submit(given: Draft, rest: Partial<Draft>, endsAnswer = false): boolean {
    const inTheWay = activities().filter(({ refusal }) => refusal)
    const refusal = rules.refuse?.(given) ?? inTheWay.find(({ stop }) => !endsAnswer || !stop)?.refusal
    if (refusal) showToast(refusal)
    if (refusal !== undefined) return false

    // The server may finish the answer to the question before.
    for (const { stop } of inTheWay) stop?.({ leaveRunning: true })
    const conversation = shown.value
    endWelcome(conversation)
    Object.assign(conversation, { suggestions: [], statusLine: '' })
    listen()
    conversation.add({ role: 'user', parts: partsOfDraft(given) })
    startTurn(conversation, { text: encodeUserMessage(given) }, rules)
    Object.assign(draft, emptyDraft(), rest)
    rules.onSend?.(given)
    return true
  }

  const page: ConversationPage = reactive({
    conversation: shown,
    draft,
    cards: rules.cards && markRaw(rules.cards),
    mode: '',
    canStop: computed(() => activities().some(({ stop }) => stop)),
    send(spoken?: string) {
      const given = { ...draft, text: spoken ?? draft.text }
      return !isEmptyDraft(given) && submit(given, { text: spoken ? draft.text : '' }, true)
    },
    ask(text: string) {
      const { text: written, quote } = draft
      return submit({ ...draft, text, quote: '' }, { text: written, quote })
    },
    stop() {
      for (const { stop } of activities()) stop?.()
      showToast({ text: translateText('已停止生成'), kind: 'success', duration: 1500 })
    },
    async open(entry: StoredEntry) {
      const stored = await open(entry)
      if (stored) modes.clear()
      return stored
    },
    show(conversation: Conversation) {
      modes.clear()
      show(conversation)
    },
    switchMode(mode: string) {
      if (mode === page.mode) return
      modes.set(page.mode, shown.value)
      page.mode = mode
      show(modes.get(mode) ?? createConversation())
    },
    reload: () => reload(),
  })
  provide(pageKey, page)
  return page
}
