import { RECORD_TYPES } from '@/api/conversations'
import { fieldsOf, numberOf, rowsOf, textOf, type Fields } from '@/core/answer'
import { splitUrlList } from '@/features/conversation/addresses'
import { readStoredPrice, typeOf } from '@/features/conversation/prices'
import { extractPushImages, isProactive, readStoredAnswer } from './records'
import { taskPart } from '@/features/conversation/tasks'
import type { ConversationRules, NewMessage, Part } from '@/features/conversation/types'
import { parseUserMessage, partsOfDraft } from '@/features/conversation/userMessage'
import { translateText } from '@/i18n'

const taskOf = (record: Fields): Fields => fieldsOf(record.fileTaskProgressVo)
const isTask = (record: Fields): boolean => !!textOf(taskOf(record).id, taskOf(record).name)

/** The server stores a task before the agent's word that it begins. */
export const announcesTask = ({ role, content }: Fields): boolean =>
  role === 'AI' && /开始(?:生成|处理)/.test(textOf(content)) && /文档|报告|任务|系统/.test(textOf(content))

function inReadingOrder(records: readonly Fields[]): Fields[] {
  const ordered = [...records]
  for (let i = 0; i < ordered.length - 1; i++) {
    const [record, next] = [ordered[i]!, ordered[i + 1]!]
    if (record.role === 'CUSTOM' && isTask(record) && announcesTask(next)) ordered.splice(i++, 2, next, record)
  }
  return ordered
}

const pictures = (images: string[]): Part[] => (images.length ? [{ kind: 'pictures', images }] : [])

/** An answer with the pictures that came with it. */
export const storedAnswer = (record: Fields): Part[] => {
  const answer = readStoredAnswer(record)
  const hasText = answer.thinkContent || answer.resultContent || answer.searchCount
  return [...(hasText ? [{ kind: 'answer' as const, ...answer }] : []), ...pictures(extractPushImages(record.pushImage))]
}

const VIDEO = /\.(?:mp4|mov|avi|webm)(?:\?|$)/i

/** Pictures, or one video. */
function storedMedia({ url }: Fields): Part[] {
  const addresses = splitUrlList(url)
  return addresses[0] && VIDEO.test(addresses[0]) ? [{ kind: 'video', url: addresses[0] }] : pictures(addresses)
}

/** The agent's word, and the business items that it recommends. */
const storedItems = (record: Fields): Part[] => {
  const items = rowsOf(record.careerRecommendationVos)
  return [...storedAnswer(record), ...(items.length ? [{ kind: 'items' as const, items }] : [])]
}

/** What all AI pages make of the common types of records. */
export const COMMON_RECORDS: ConversationRules['records'] = {
  [RECORD_TYPES.items]: storedItems,
  [RECORD_TYPES.media]: storedMedia,
  [RECORD_TYPES.payment]: readStoredPrice,
  [RECORD_TYPES.task]: ({ fileTaskProgressVo }) => [taskPart(fileTaskProgressVo)],
}

/** What buttons say to the agent in the user's name. The server has it as it was sent; the user reads it in their language. */
const SAID_BY_BUTTONS = ['确认该方案', '继续补充', '团队创建完成，帮我重新获取团队', '团队信息已更改,请帮我重新获取团队信息']
const readQuestion = ({ content }: Fields): Part[] => {
  const draft = parseUserMessage(content)
  return partsOfDraft(SAID_BY_BUTTONS.includes(draft.text) ? { ...draft, text: translateText(draft.text) } : draft)
}

/** The messages of a stored conversation, as the page's table reads its records. */
export function rebuildMessagesFromHistory(
  records: readonly Fields[],
  table: ConversationRules['records'],
  restore?: ConversationRules['restore'],
): NewMessage[] {
  const partsOf = (record: Fields, index: number, all: readonly Fields[]): Part[] => {
    if (record.role === 'USER') return readQuestion(record)
    const type = isTask(record) ? RECORD_TYPES.task : typeOf(record)
    const read = table[type] ?? table[RECORD_TYPES.plainAnswer] ?? storedAnswer
    return read(record, index, all)
  }
  const messages = inReadingOrder(records)
    .map((record, index, all): NewMessage => ({
      role: record.role === 'USER' ? 'user' : 'ai',
      parts: partsOf(record, index, all),
      sent: record.role === 'USER' ? { text: textOf(record.content) } : undefined,
      origin: isProactive(record) ? 'proactive' : undefined,
      place: numberOf(record.place) || undefined,
    }))
    .filter(({ parts }) => parts.length)
  if (restore) messages.forEach(restore)
  return messages
}
