import { computed, inject, provide, reactive, shallowRef, type InjectionKey } from 'vue'
import { fetchFile, loadWidgetStyles } from '@/components/later'
import { showToast } from '@/platform/feedback'
import { useKeptDraft } from './keptDraft'
import { isNew, whenPageIdle } from './livingConversations'
import { questionOf, startTurn } from './turn'
import type {
  Cards,
  Conversation,
  ConversationPage,
  ConversationRules,
  Draft,
  Message,
  SentQuestion,
  StoredEntry,
  Turn,
  TurnRules,
} from './types'
import { emptyDraft, encodeUserMessage, isEmptyDraft, partsOfDraft } from './userMessage'
import { useShownConversation } from './useShownConversation'
import { endWelcome } from './welcome'

const pageKey: InjectionKey<ConversationPage> = Symbol('conversation page')
export const useConversationPage = (): ConversationPage => inject(pageKey)!

/** Nothing was asked after it, and no older answer is stored behind it. */
function isLastStored(turn: Turn, { lastTurn, messages }: Conversation): boolean {
  const { place = Infinity } = turn.question ?? {}
  return turn === lastTurn && messages.every(message => (message.place ?? 0) <= place || turn.replies.includes(message))
}

/** Makes the calling page an AI page that follows these rules. */
export function provideConversationPage(rules: ConversationRules): ConversationPage {
  const cards = shallowRef<Cards>()
  const drawing = fetchFile(() => Promise.all([import('./parts'), rules.cards, loadWidgetStyles()])).then(
    ([{ COMMON_CARDS }, own]) => void (cards.value = { ...COMMON_CARDS, ...own }),
  )
  const { shown, mode, follow, open, reload, loading, returnToOwn, startAnew, switchMode } = useShownConversation(
    rules,
    drawing,
    // Whoever has gone on meanwhile has agreed all the same.
    price => whenPageIdle(talk, () => talk.conversation.find(price.id) && talk.askAgain(price)),
  )
  const { draft, setAside, clear } = useKeptDraft(rules.written)
  const isSeen = (message?: Message) =>
    !message || !rules.leavesOut || message.parts.some(part => !rules.leavesOut!(part, message))
  const activities = () => [...shown.value.activities].filter(({ message }) => isSeen(message))
  const inTheWay = () => activities().filter(({ refusal }) => refusal)

  /** Tells the user why nothing can be asked now. */
  function isRefused(refusal?: string): boolean {
    if (refusal) showToast(refusal)
    return !!refusal
  }

  function prepareTurn(): Conversation {
    if (returnToOwn()) rules.onShow?.(talk)
    // The server may finish the answer to the question before.
    const older = inTheWay()
    for (const { stop } of older) stop?.({ leaveRunning: true })
    if (older.length) rules.onStop?.()
    const conversation = shown.value
    endWelcome(conversation)
    Object.assign(conversation, { suggestions: [], statusLine: '' })
    follow()
    return conversation
  }

  /** Some questions are sent in other words than the user sees. */
  function put(asked: Draft, turn: TurnRules, { text = encodeUserMessage(asked), isDebated }: Partial<SentQuestion> = {}): void {
    const conversation = prepareTurn()
    const parts = partsOfDraft(asked)
    const sent = { text, prompt: turn.prompt?.(), isDebated }
    if (parts.length) conversation.addTurn({ parts, sent })
    startTurn(conversation, { ...sent, draft: asked }, turn)
  }

  /** Leaves `rest` to be written on. */
  function submit(asked: Draft, rest: Partial<Draft>): void {
    put(asked, rules, { isDebated: rules.isDebating?.() })
    clear(rest)
    rules.onSend?.(asked)
  }

  const talk: ConversationPage = reactive({
    conversation: shown,
    draft,
    setAside,
    cards,
    leavesOut: rules.leavesOut,
    actions: (message: Message) => rules.actions?.(message, talk) ?? [],
    readAloud: rules.readAloud,
    picked: undefined,
    mode,
    canStop: computed(() => activities().some(({ stop }) => stop)),
    lock: computed(() => activities().find(({ locks }) => locks)?.refusal),
    send(spoken?: string) {
      const given = { ...draft, text: spoken ?? draft.text }
      const refusal = () =>
        rules.refuse?.(given) ?? inTheWay().find(({ stop, locks }) => rules.oneByOne || locks || !stop)?.refusal
      if (isEmptyDraft(given) || rules.isBlank?.(given) || isRefused(refusal())) return false
      submit(given, { text: spoken ? draft.text : '' })
      return true
    },
    ask(text: string, own?: { sent?: string; rules?: TurnRules }) {
      const given = { ...draft, text, quote: '' }
      if (isRefused((own ? undefined : rules.refuse?.(given)) ?? inTheWay()[0]?.refusal)) return false
      const onEnd: TurnRules['onEnd'] = (message, isWhole) => {
        rules.onEnd?.(message, isWhole)
        own?.rules?.onEnd?.(message, isWhole)
      }
      if (own) put({ ...emptyDraft(), text }, { ...rules, ...own.rules, onEnd }, { text: own.sent })
      else submit(given, { text: draft.text, quote: draft.quote })
      return true
    },
    askAgain(instead?: Message) {
      const { lastTurn, turnOf } = shown.value
      const turn = (instead && turnOf(instead)) ?? lastTurn
      const asked = turn.question?.sent
      if (isRefused(asked ? inTheWay()[0]?.refusal : '未找到原始需求，请重新发送')) return false
      const question = questionOf(asked!)
      const agreedPrice = instead?.parts.find(part => part.kind === 'price')?.price
      question.isAgreed = agreedPrice !== undefined
      question.prompt ??= rules.prompt?.()
      // The server takes a payment for its last question only, and deletes all that it has stored behind that: another one is asked anew,
      // and its price comes with it.
      if (question.isAgreed && !isLastStored(turn, shown.value)) {
        put(question.draft!, rules, question)
        shown.value.lastTurn.agreedPrice = agreedPrice
        return true
      }
      // What the user has read is to be replaced; another phone may have brought more.
      const before = turn.replies.slice(0, instead && turn.replies.findIndex(({ id }) => id === instead.id))
      const isRead = before.some(({ parts }) => parts.some(({ kind }) => kind === 'answer'))
      startTurn(prepareTurn(), { ...question, isRepeated: true, spent: isRead || undefined }, rules, instead)
      return true
    },
    stop() {
      const ends = activities().map(({ stop }) => stop?.())
      if (ends.includes(false)) return
      rules.onStop?.()
      showToast({ text: '已停止生成', kind: 'success', duration: 1500 })
    },
    async open(entry: StoredEntry) {
      const before = shown.value
      const stored = await open(entry)
      if (!stored) return undefined
      if (!isNew(before)) draft.quote = ''
      rules.onShow?.(talk, stored)
      return stored
    },
    startAnew() {
      startAnew()
      rules.onShow?.(talk)
      draft.quote = ''
    },
    switchMode,
    reload,
    loading,
  })
  provide(pageKey, talk)
  return talk
}
