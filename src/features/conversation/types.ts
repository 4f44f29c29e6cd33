import type { Component } from 'vue'
import type { Fields } from '@/core/answer'
import type { ExecutionRecord } from '@/core/executionRecords'
import type { StreamAnswerParts } from '@/features/answers/answerText'
import type { MessageAction } from '@/features/messageActions/actions'
import type { AgentPrompt } from '@/realtime/agentFrames'

export interface NamedFile {
  name: string
  url: string
}

/**
 * What a message can hold, by kind. A feature adds its card where it defines it:
 * `declare module '@/features/conversation/types' { interface Parts { invoice: Invoice } }`
 */
export interface Parts {
  /** Plain text, as the user wrote it. */
  text: { text: string }
  /** What the user's question is about: a passage of an older answer. */
  quote: { text: string }
  /** Thoughts, references and result of the AI. */
  answer: StreamAnswerParts
  /** A word of the app itself, such as why there is no answer. `retry` asks for that again. */
  notice: { text: string; retry?: () => void }
  pictures: { images: string[]; keywords?: string[] }
  video: { url: string }
  files: { files: NamedFile[] }
  /** Business items that the AI recommends. */
  items: { items: Fields[] }
  /** Something that the AI makes in the background. */
  task: { task: ExecutionRecord }
}
export type PartKind = keyof Parts
export type Part<K extends PartKind = PartKind> = { [Kind in K]: { kind: Kind } & Parts[Kind] }[K]

export interface SentQuestion {
  text: string
  /** What the agent was told with it. */
  prompt?: Omit<AgentPrompt, 'userMessage'>
  /** Several agents argue about it. */
  isDebated?: boolean
}

export interface Message {
  /** Stays the same, whatever comes or goes around the message. */
  readonly id: string
  role: 'user' | 'ai'
  /** Drawn in their order. An entry may be a single card. */
  parts: Part[]
  /** An answer is waited for, then grows, then is whole. Its turn tells. */
  readonly state: 'waiting' | 'streaming' | 'done'
  /** Its place among the server's records, from 1 on. */
  place?: number
  /** What the AI says unasked. */
  origin?: 'welcome' | 'proactive'
  /** What was sent of a question of the user, to ask it again. */
  sent?: SentQuestion
}
export type NewMessage = Pick<Message, 'role' | 'parts'> & Partial<Pick<Message, 'origin' | 'sent' | 'place'>>
export type NewReply = Omit<NewMessage, 'role' | 'sent'>
export type NewQuestion = Pick<Message, 'parts' | 'sent'>

/**
 * How far the answer to a question has come. What else a turn brings, such as an offer or a task, has a state of its own.
 *
 * - `sending`: the service has given no sign of the question yet
 * - `answering`: it is at the answer, which this phone follows
 * - `unheard`: it may go on with the answer, but nobody follows that here. So it is looked for among what is stored
 * - `unsent`: the service may never have got the question
 * - `stopped`: nothing more is to come, as the user wants no answer, or because something stands in its place, such as its price
 * - `over`: the answer is there, or why there is none
 */
export type TurnState = 'sending' | 'answering' | 'unheard' | 'unsent' | 'stopped' | 'over'

/** A question of the user and all that has come of it. The first turn of a conversation has none: there the AI speaks by itself. */
export interface Turn {
  readonly id: string
  question?: Message
  replies: Message[]
  state: TurnState
  /** The id of the reply that is being written, as long as the answer is followed here. */
  writes?: string
  /** How to look for an unheard answer. `until`: in milliseconds; then the user is told the reason, and may ask again by the rules. */
  search?: { until: number; reason?: string; rules?: TurnRules }
  /** When this phone has asked it last, and when the service has ended its answer, in milliseconds. */
  begunAt?: number
  endedAt?: number
  /** How the answer begins, as this phone has heard: the stored one is known by it. */
  begins?: string
  /** What had come of an answer when the service broke it off. It stores that too, though it is no answer. */
  broken?: string
  /** The user has agreed to this price already, when it was asked before; in hundredths of a bean. */
  agreedPrice?: number

  /** What the AI says comes at the end, or there among the replies. Change the answered message, not the given one. */
  add(reply: NewReply, index?: number): Message
  /** Also one that is still waited for. */
  newestAnswer(): Message | undefined
  /** Puts a card under that answer, in place of one of its kind; without an answer it gets an entry of its own. */
  attach(part: Part): Message
}

/** Something that goes on in a conversation, also while another one is on the screen: an answer, a debate, a payment. */
export interface Activity {
  /** Says why nothing can be asked meanwhile. */
  refusal?: string
  /**
   * Ends it at the user's word. Without it there is nothing to stop. `leaveRunning`: the server may go on with it. False: it
   * tells the user itself what has become of it.
   */
  stop?: (options?: { leaveRunning?: boolean }) => void | false
  /** The next question waits for its end, and is not even written before. */
  locks?: boolean
  /** The message that shows it. A page that leaves this out neither stops it nor waits for it. */
  message?: Message
}

/** One talk with the AI: its turns, and all that runs in it. The screen only shows it. */
export interface Conversation {
  /** Tells it from all others, also when its id changes. */
  readonly key: string
  /** Its id at the agent service. Where the service names it anew, set this: pushes and the stored id follow. */
  id: string
  /** Its entry in the history; empty before the server has listed it. */
  logId: string
  title: string
  /** The address of the page that has shown it last. */
  page?: string
  readonly turns: readonly Turn[]
  readonly lastTurn: Turn
  /** Those of all turns, as they stand on the screen. */
  readonly messages: readonly Message[]
  readonly activities: ReadonlySet<Activity>
  /** What the agent says that it is doing while an answer is waited for. */
  statusLine: string
  /** What the user may ask next. */
  suggestions: string[]

  /** Begins a turn. */
  addTurn(question: NewQuestion): Turn
  replace(old: Message, reply: NewReply): Message
  remove(message: Message): void
  find(id: string): Message | undefined
  turnOf(message: Pick<Message, 'id'>): Turn | undefined
  /** Call the answer when it is over. */
  begin(activity: Activity): () => void
  /** Takes what the server has stored; messages that did not change stay as they are, and so does what only the phone knows. */
  sync(stored: NewMessage[]): void
}

/** What the user is about to send. */
export interface Draft {
  text: string
  /** The kind of document to be made, as the user picked it. */
  label: string
  quote: string
  images: string[]
  files: NamedFile[]
  /** The scenario that the question belongs to, and what the user has told about it. */
  decision?: { chosen: string; details: Record<string, string> }
}

/** Where an answer goes while it comes. Once it is over, nothing more is taken. */
export interface AnswerSink {
  readonly turn: Turn
  readonly message: Message
  write(text: string): void
  /** Puts a card below the text. */
  add(part: Part): void
  /**
   * Calls `ask`, at once when the question is new. One that was asked before may have its answer by now, which is shown instead.
   * `isLast`: the server has the question as its last one, and can take it in its own place.
   */
  begin(ask: (isLast: boolean) => void): void
  end(): void
  /** `text` tells the user why there is no answer, or no more of it. `isBroken`: what the server has stored of it is no good. */
  fail(text: string, isBroken?: boolean): void
  /** The server goes on with the answer and stores it, but nobody follows it here. `reason`: it hardly does. */
  detach(reason?: string): void
  /**
   * What still comes of an answer that nobody follows here any more; without text it has ended. Its first words are remembered, to know
   * the stored answer by them.
   */
  overhear(text?: string): void
  /**
   * What the server has of the question. `answered`: detach, and the answer is shown. `asked`: it is the last one there, and may
   * be asked in its own place. `unknown`: nothing there may be deleted.
   */
  lookUp(): Promise<'answered' | 'asked' | 'unknown'>
}
export interface Question extends SentQuestion {
  /** The same with its pictures and documents apart, where the user has written it. */
  draft?: Draft
  /** It was asked before, and is looked up first. */
  isRepeated?: boolean
  /** The user knows what the answer costs, and wants it. Without that the server is not asked again: it would take the beans. */
  isAgreed?: boolean
  /** The stored answer in place of which another one is wanted; true for whatever is stored. */
  spent?: string | true
}
/**
 * Answers a question; returns how to stop, which tells whether the question has arrived. With `leaveRunning` the server may go on with
 * it and store the answer; undefined where it never does.
 */
export type Answerer = (
  question: Question,
  sink: AnswerSink,
  conversation: Conversation,
) => (leaveRunning: boolean) => boolean | undefined

/** How questions are answered. */
export interface TurnRules {
  /** The agent to ask, and what it is told beside the question. `memoryId` only when that is not the shown conversation's. */
  prompt?: () => SentQuestion['prompt']
  /** Answers in place of the agent. */
  answer?: Answerer
  /** Has several agents argue about a question. */
  debate?: Answerer
  /** How long the agent may be silent, in milliseconds. */
  timeLimit?: number
  /** What the user reads when the agent fails. */
  failureText?: () => string
  /** The agent thinks first: until it marks its result, or has found web pages, all that comes is thoughts. */
  isDeepThinking?: () => boolean | 'untilFound'
  /** What had come of a failed answer stays. */
  keepsText?: () => boolean
  /** Follows an answer as it grows. */
  onGrow?: (message: Message) => void
  /** The answer is over. `isWhole`: it was neither stopped nor has it failed. */
  onEnd?: (message: Message, isWhole: boolean) => void
}

/** A push of the agent service: its type, what it brings, and the whole frame. */
export interface Push {
  type: number
  data: unknown
  frame: Fields
  /** The one that it belongs to. */
  turn: Turn
}

/** Draw parts by their kind, with the props `part` and `message`. */
export type Cards = Readonly<Partial<Record<PartKind, Component>>>

/** Everything in which the AI pages differ, but for their screens. */
export interface ConversationRules extends TurnRules {
  /** Whether a stored conversation opens here; others open on the page that they belong to. */
  shows: (stored: StoredConversation) => boolean
  /** The page's own conversation: it opens with this one, and whatever the user asks goes there, also from another one. */
  fixedId?: string
  /** Storage key of the conversation that the user is in; without it the page shares the app's. */
  idKey?: string
  /** What the page does with each type of push. Others are taken and ignored. */
  pushes: Readonly<Record<number, (push: Push, conversation: Conversation) => void>>
  /**
   * What a stored record of each type shows, given its place among the others. Types that are left out show as 0 does; nothing
   * is no message.
   */
  records: Readonly<Record<number, (record: Fields, index: number, all: readonly Fields[]) => Part[]>>
  /** Gives a stored message back what the user saw, where the server keeps less of it or something else. */
  restore?: (message: NewMessage, index: number, all: readonly NewMessage[]) => void
  /** For the kinds of parts that this page has beside the common ones, or shows otherwise. */
  cards?: Cards | Promise<Cards>
  /** What the page does not show, while others that show the same conversation may. */
  leavesOut?: (part: Part, message: Message) => boolean
  /** What the user can do with a message: a long press on its text offers it, and so does the end of an answer. */
  actions?: (message: Message, talk: ConversationPage) => MessageAction[]
  /** Reads an answer to the user, or what they have picked of it. */
  readAloud?: (message: Message, picked?: string) => void
  /** What of the draft's text is the user's own, where the page may have put other words there. */
  written?: () => string
  /** The draft asks nothing yet, as the user sees: an inquiry without a company, for example. */
  isBlank?: (draft: Draft) => boolean
  /** Why the draft cannot be sent now. */
  refuse?: (draft: Draft) => string | undefined
  /** Whether several agents are to argue about what the user sends now. */
  isDebating?: () => boolean
  /** The next question waits for the answer to the one before; elsewhere it takes its place. */
  oneByOne?: boolean
  /** Follows what the user sends. */
  onSend?: (draft: Draft) => void
  /** The user ends an answer, with or without another question. */
  onStop?: () => void
  /** Another conversation is on the screen: this stored one, or a new one. */
  onShow?: (talk: ConversationPage, stored?: StoredConversation) => void
}

/** A conversation as the server keeps it, with those of its records that are worth showing. */
export interface StoredConversation {
  memoryId: string
  /** One of `TALK_TYPES`, which tells the AI page that it belongs to. */
  selectedType?: number
  contents: readonly Fields[]
  /** Its entry in the history, or the background task that it was found by. */
  id?: string
  title?: string
  executeTaskId?: string
  /** When its last message came, in milliseconds. */
  time?: number
}

/**
 * How a stored conversation is found: by its entry in the history, or by a background task that came out of it. With its
 * `contents` it needs not be found any more.
 */
export type StoredEntry = Partial<StoredConversation>

/** An AI page at work. Cards and the pieces around the composer reach it by `useConversationPage()`. */
export interface ConversationPage {
  readonly conversation: Conversation
  readonly draft: Draft
  /** Makes room for a question from another page. What stood there comes back once that has gone out. */
  setAside(question?: Partial<Draft>): void
  /** Undefined until their files are there: they come after the first picture. */
  readonly cards?: Cards
  readonly leavesOut: ConversationRules['leavesOut']
  actions(message: Message): MessageAction[]
  readonly readAloud: ConversationRules['readAloud']
  /** The messages that the user picks to show others; undefined while they do not. */
  picked?: Message[]
  /** The mode that the conversation belongs to, on pages that have several. */
  mode: string
  /** Shows the conversation of another mode; the one on the screen waits in its own. */
  switchMode(mode: string): void
  /** Something goes on that the user may stop, such as an answer: it is over at once when there is no network. */
  readonly canStop: boolean
  /** What the user is told while nothing can be written. */
  readonly lock?: string
  /**
   * Sends the draft, in place of a running answer if need be. What was `spoken` is sent in place of its text, which stays.
   * False when nothing was sent.
   */
  send(spoken?: string): boolean
  /**
   * Asks in the user's name, as suggestions and cards do. The text that is being written stays. False when nothing can be asked
   * now; the user has then been told why. A turn of a card's own leaves the whole draft alone: the agent gets what is `sent` in
   * place of the shown text, if any, and `rules` go before those of the page.
   */
  ask(text: string, own?: { sent?: string; rules?: TurnRules }): boolean
  /** Gets the last question answered anew, or in place of a message the one before it. False when that is impossible now. */
  askAgain(instead?: Message): boolean
  stop(): void
  /** Undefined when it opened on another page, or not at all; the user has then been told why. */
  open(entry: StoredEntry): Promise<StoredConversation | undefined>
  /** A new conversation, in place of those of all modes. What the user is writing stays. */
  startAnew(): void
  /**
   * Fetches what the server has stored meanwhile, unnoticed, as soon as nothing is being answered. `entry`: where the server
   * says that it stands.
   */
  reload(entry?: StoredEntry): void
  /** What `reload` fetches, for `LoadStates`. */
  readonly loading: { data: unknown; failed: boolean; reason: string; run(): unknown }
}
