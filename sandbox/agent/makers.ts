import { GENERATION_KINDS, kindOfAgent, type GenerationKind } from '@/features/generation/kinds'
import { AGENT_SOCKET_TYPES } from '@/realtime/agentVocabulary'
import { quotaStop } from '../quota'
import { perAccount, type Account } from '../world'
import { offer } from './offers'
import { push } from './pushes'
import { SAMPLES } from './samples'
import type { Script } from './scripts'
import { startTask } from './tasks'

const NAME_LENGTH = 24
/** A wish this short names no subject. */
const VAGUE = 7

/** Words that add to the wish before them. */
const GOES_ON = /^(?:补充资料如下|More details|确认生成|继续生成)/

/** What each conversation is about to make, by the user's words for it. */
const wishesOf = perAccount(() => new Map<string, { name: string; type: string }>())

/** “帮我做一份储能介绍” is about “储能介绍”. */
const subjectOf = (question: string): string =>
  question.replace(/^(?:我?(?:想|要)+|请?帮我|再)?(?:生成|制作|做|写|画)?(?:一[份张个段条篇])?/, '').trim()

const offerOf = (selectedType: number | undefined, demandGeneration: string) => [
  { type: selectedType!, data: { demandGeneration } },
]

const QUESTIONS: readonly number[] = [AGENT_SOCKET_TYPES.SUPPLEMENT_QUESTIONS, AGENT_SOCKET_TYPES.TURN_QUESTIONS]

/** An agent that makes things asks until it knows the subject, and then offers to begin. */
export function scriptOfMaker(question: string, { name, selectedType }: GenerationKind): Script {
  if (GOES_ON.test(question)) {
    return {
      words: /./,
      answer: '好的，已经记下。确认后我就开始制作，您可以离开此页面。',
      pushes: offerOf(selectedType, question),
    }
  }
  if (question.length < VAGUE) {
    return { words: /./, answer: `好的，来做${name}。主题是什么？给谁看？有想突出的重点也一起告诉我。`, pushes: [] }
  }
  const asks = SAMPLES.filter(({ type, words }) => QUESTIONS.includes(type) && words?.test(question))
  return {
    words: /./,
    answer: `需求已经清楚：

- **内容**：${subjectOf(question)}
- **形式**：${name}，中文，商务风格

${asks.length ? '还有几点想和您确认。' : '确认后我就开始制作，您可以离开此页面。'}`,
    pushes: asks.length ? asks : offerOf(selectedType, subjectOf(question)),
  }
}

/** Notes what the user wishes for: the newest wish is what a confirmation means. */
export function noteWish(account: Account, memoryId: string, agent: string, question: string): void {
  const type = kindOfAgent(agent)?.task
  if (type && question.length >= VAGUE && !GOES_ON.test(question))
    wishesOf(account).set(memoryId, { type, name: subjectOf(question).slice(0, NAME_LENGTH).trim() })
}

/** What takes more than usual, by its name: “高清” costs beans, “白皮书” more than the standard quota. */
const PRICE = 1200
const EXTRA_TOKENS = 400_000

/** Begins what the conversation is about, or says what it needs first; false when it is about nothing. */
export function makeWish(account: Account, memoryId: string, isPaid = false): boolean {
  const wish = wishesOf(account).get(memoryId)
  if (!wish) return false
  const stop = wish.name.includes('白皮书') ? quotaStop(account, EXTRA_TOKENS) : undefined
  const { service } = GENERATION_KINDS.find(({ task }) => task === wish.type)!
  if (stop) push(account, memoryId, { type: AGENT_SOCKET_TYPES.TOKEN_QUOTA_EXHAUSTED, data: { ...stop, ...wish } })
  else if (wish.name.includes('高清') && !isPaid) {
    const order = { bizType: service?.bizType, name: wish.name, price: PRICE }
    push(account, memoryId, { type: AGENT_SOCKET_TYPES.BEAN_ORDER, data: offer(account, memoryId, order) })
  } else {
    wishesOf(account).delete(memoryId)
    startTask(account, { memoryId, ...wish })
  }
  return true
}
