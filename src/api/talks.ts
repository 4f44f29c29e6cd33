import { answerMessage, fieldsOf, numberOf, rowsOf, textOf } from '@/core/answer'
import { httpGet, httpPost } from '@/core/request'

/** What the user thinks of an answer; 0 takes it back. */
export type FeedbackType = 1 | -1 | 0

interface AnswerFeedback {
  /** The answer's place in its conversation, counted from 1. */
  displayIndex: number
  feedbackType: FeedbackType
}

export const getAnswerFeedbacks = async (memoryId: string): Promise<AnswerFeedback[]> =>
  rowsOf(await httpGet('/ai/conversation-log/feedbacks', { memoryId }, { silent: true })).map(row => ({
    displayIndex: numberOf(row.displayIndex),
    feedbackType: ([1, -1] as const).find(type => type === numberOf(row.feedbackType)) ?? 0,
  }))

export const sendAnswerFeedback = (memoryId: string, feedback: AnswerFeedback): Promise<unknown> =>
  httpPost(
    '/ai/conversation-log/feedback',
    { memoryId, ...feedback },
    {
      silent: true,
      accept: { absent: true },
      sets: `feedback/${memoryId}/${feedback.displayIndex}`,
    },
  )

/** A part of a conversation, as others see it on the web. */
export interface ConversationSharePayload {
  title: string
  subtitle: string
  avatarUrl: string
  messages: { role: 'user' | 'assistant'; content: string; fileUrl: string }[]
}

/** Resolves with the address of the shared part. */
export async function shareConversation(payload: ConversationSharePayload): Promise<string> {
  const answer = fieldsOf(await httpPost('/api/share/chat', payload, { silent: true }))
  return textOf(answer.url, fieldsOf(answer.data).url)
}

const EXPORTS = { word: '/ai/talk/save2Word', pdf: '/ai/talk/save2pdf' }
export type ExportFormat = keyof typeof EXPORTS

/** Makes a document of an answer. `url` is empty when the server only has a word to say. */
export async function exportTalk(
  format: ExportFormat,
  body: { talkId: string; talkName: string; talk: string },
): Promise<{ url: string; note: string }> {
  const answer = fieldsOf(await httpPost(EXPORTS[format], body, { silent: true, accept: true }))
  const url = textOf(answer.msg)
  const note = textOf(fieldsOf(answer.data).msg, answer.common, answer.message)
  return /^https?:\/\//.test(url) ? { url, note } : { url: '', note: note || answerMessage(answer) }
}
