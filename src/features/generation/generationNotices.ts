import { pushGenerationSuccess } from '@/api/account'
import { fieldsOf, textOf, type Fields } from '@/core/answer'
import { session } from '@/core/session'
import { splitUrlList } from '@/features/conversation/addresses'
import { whenIdle } from '@/features/conversation/livingConversations'
import { taskOfPush } from '@/features/conversation/tasks'
import type { Conversation, ConversationRules, Push } from '@/features/conversation/types'
import { parseUserMessage } from '@/features/conversation/userMessage'
import { AGENT_SOCKET_TYPES, pushImageList } from '@/realtime/agentVocabulary'
import { kindOfTask } from './kinds'

const GENERATION_NOTICE_TYPES = [
  'ppt',
  'image',
  'video',
  'poster',
  'landing_page',
  'report',
  'business_plan',
  'script',
  'copywriting',
]

/** What words tell of the thing that was made. The first that fits counts. */
const WORDS: [RegExp, string][] = [
  [/商业计划书|business[_\s-]*plan|\bbp\b/, 'business_plan'],
  [/落地页|landing[_\s-]*page/, 'landing_page'],
  [/海报|poster/, 'poster'],
  [/ppt|演示文稿|幻灯片/, 'ppt'],
  [/报告|report|\.pdf(?:\?|$)/, 'report'],
  [/宣传片|视频|video/, 'video'],
  [/脚本|script/, 'script'],
  [/文案|copywrit(?:ing|e)/, 'copywriting'],
  [/图片|生图|image|picture/, 'image'],
]

const known = (type: unknown): string | undefined => GENERATION_NOTICE_TYPES.find(one => one === textOf(type).toLowerCase())

/** What was made, as the server counts it; empty when that cannot be told. */
export function classifyGenerationType(payload: Fields, fallbackType = '', contextText = ''): string {
  const { generationType, generation_type, name, generateName, title, description, message, desc } = payload
  const told = [contextText, name, generateName, title, description, message, desc].map(text => textOf(text)).join(' ')
  const byWord = () => WORDS.find(([words]) => words.test(told.toLowerCase()))?.[1]
  return known(generationType) ?? known(generation_type) ?? byWord() ?? known(fallbackType) ?? ''
}

/** The kind of document that the user has asked for last, if they picked one. */
const askedFor = ({ lastTurn }: Conversation): string => parseUserMessage(lastTurn.question?.sent?.text).label

/** What a push says was made: its type, and what tells it from all others. */
function madeBy({ type, data, frame }: Push, conversation: Conversation): { type: string; key: string } | undefined {
  if (type === AGENT_SOCKET_TYPES.EXECUTION_PROGRESS || type === AGENT_SOCKET_TYPES.EXECUTION_END) {
    // Pushes also tell of what was asked for elsewhere.
    const task = taskOfPush(data, conversation)
    if (task?.status !== 1) return undefined
    const { notice = 'report' } = kindOfTask(task.type)
    return { type: classifyGenerationType({ ...frame, ...fieldsOf(data), ...task }, notice), key: task.id }
  }
  const key = (type === AGENT_SOCKET_TYPES.PUSH_CONVERSATION_IMAGE ? pushImageList(frame) : splitUrlList(data)).join()
  return key
    ? {
        type: classifyGenerationType(
          frame,
          type === AGENT_SOCKET_TYPES.AI_GENERATE_VIDEO ? 'video' : 'image',
          askedFor(conversation),
        ),
        key,
      }
    : undefined
}

const told = new Set<string>()

/** The server decides whether the user, pleased with what was made, is asked to invite friends. */
async function notifyGenerationSuccess(push: Push, conversation: Conversation): Promise<void> {
  const made = madeBy(push, conversation)
  const key = [session.accountId, made?.type, made?.key].join(':')
  if (!made || !session.accountId || told.has(key)) return
  told.add(key)
  try {
    if (!(await pushGenerationSuccess(session.accountId, made.type))) return
    whenIdle(conversation, () => {
      const last = conversation.messages.at(-1)
      if (last && !last.parts.some(({ kind }) => kind === 'invitation'))
        conversation.lastTurn.add({ parts: [{ kind: 'invitation' }] })
    })
  } catch {
    told.delete(key)
  }
}

/** The same pushes; what they bring is also told to the server. */
export const withGenerationNotices = (pushes: ConversationRules['pushes']): ConversationRules['pushes'] => ({
  ...pushes,
  ...Object.fromEntries(
    [
      AGENT_SOCKET_TYPES.EXECUTION_PROGRESS,
      AGENT_SOCKET_TYPES.EXECUTION_END,
      AGENT_SOCKET_TYPES.PUSH_CONVERSATION_IMAGE,
      AGENT_SOCKET_TYPES.AI_GENERATE_IMAGE,
      AGENT_SOCKET_TYPES.AI_GENERATE_VIDEO,
    ].map(type => [
      type,
      (push: Push, conversation: Conversation) => {
        pushes[type]?.(push, conversation)
        void notifyGenerationSuccess(push, conversation)
      },
    ]),
  ),
})
