import { listOf, rowsOf, textOf } from '@/core/answer'
import { agentStatusText, AGENT_SOCKET_TYPES, pushImageList, pushKeywords } from '@/realtime/agentVocabulary'
import { shownMedia, splitUrlList } from './addresses'
import { endTurn } from './stored/keptTurns'
import type { Conversation, ConversationRules, Push, Turn } from './types'
import { addWelcome, endWelcome } from './welcome'

/** What comes in place of the answer that a turn still waits for. */
export function endAwaited(conversation: Conversation, turn: Turn): void {
  if (turn.replies.at(-1)?.state !== 'waiting') return
  for (const { stop } of conversation.activities) stop?.({ leaveRunning: true })
  endTurn(conversation, turn)
}

/** Pictures that the conversation does not show yet. */
const newOnes = (images: string[], conversation: Conversation): string[] => {
  const shown = shownMedia(conversation)
  return [...new Set(images)].filter(image => !shown.has(image))
}

const isText = (value: unknown): value is string => typeof value === 'string'

/** Pictures of their own, or the words of a welcome: both come as the same push. */
export function addPicturesOrWelcome({ data, frame, turn }: Push, conversation: Conversation): void {
  const addresses = splitUrlList(data)
  if (!addresses.length) return addWelcome([data].flat().filter(isText).join(''), conversation)
  const images = newOnes(addresses, conversation)
  const text = textOf(frame.message, frame.desc)
  if (!images.length) return
  turn.add({ parts: [...(text ? [{ kind: 'text' as const, text }] : []), { kind: 'pictures', images }] })
}

/** Pictures that belong to the newest answer. */
export function mergePushedImages({ frame, turn }: Push, conversation: Conversation): void {
  const images = newOnes(pushImageList(frame), conversation)
  if (!images.length) return
  const shown = turn.newestAnswer()?.parts.find(part => part.kind === 'pictures')
  const keywords = [...new Set([...(shown?.keywords ?? []), ...pushKeywords(frame)])]
  turn.attach({ kind: 'pictures', images: [...(shown?.images ?? []), ...images], keywords })
}

export function addVideo({ data, frame, turn }: Push, conversation: Conversation): void {
  const [url] = newOnes(splitUrlList(data).concat(splitUrlList(frame.url)).slice(0, 1), conversation)
  if (url) turn.add({ parts: [{ kind: 'video', url }] })
}

function showItems({ data, turn }: Push): void {
  const items = rowsOf(data)
  if (items.length) turn.attach({ kind: 'items', items })
}

/** What follows from an older answer is no longer what the user asks next. */
export function suggestReplies({ data, turn }: Push, conversation: Conversation): void {
  if (turn !== conversation.lastTurn) return
  endWelcome(conversation)
  conversation.suggestions = listOf(data)
    .map(entry => textOf(entry))
    .filter(Boolean)
}

export function showStatus({ frame }: Push, conversation: Conversation): void {
  conversation.statusLine = agentStatusText(frame) || conversation.statusLine
}

/** What most AI pages make of the agent's pushes. */
export const COMMON_PUSHES: ConversationRules['pushes'] = {
  [AGENT_SOCKET_TYPES.CAREER_RECOMMEND]: showItems,
  [AGENT_SOCKET_TYPES.REPLY_SUGGESTIONS]: suggestReplies,
  [AGENT_SOCKET_TYPES.PUSH_CONVERSATION_IMAGE]: mergePushedImages,
  [AGENT_SOCKET_TYPES.AGENT_STATUS]: showStatus,
  [AGENT_SOCKET_TYPES.AI_GENERATE_IMAGE]: addPicturesOrWelcome,
  [AGENT_SOCKET_TYPES.AI_GENERATE_VIDEO]: addVideo,
}
