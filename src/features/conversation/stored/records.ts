import { RECORD_TYPES } from '@/api/conversations'
import { fieldsOf, firstOf, jsonOf, numberOf, textOf, type Fields } from '@/core/answer'
import { isStoredFile } from '@/core/assets'
import { readSearchHits, splitThinkResult, type StreamAnswerParts } from '@/features/answers/answerText'
import { isImageUrl, isOfficeDocumentLink } from '@/features/files/fileTypes'
import { translateText } from '@/i18n'
import { fileNameFromUrl } from '@/platform/files'
import { pushImageList } from '@/realtime/agentVocabulary'
import type { NamedFile } from '@/features/conversation/types'

export const ANALYSES: readonly number[] = [RECORD_TYPES.analysis, RECORD_TYPES.analysisVersions, RECORD_TYPES.analysisVersion]
const CARDS: readonly number[] = [RECORD_TYPES.order, RECORD_TYPES.payment, RECORD_TYPES.company]

function hasSomethingToShow(record: Fields): boolean {
  const { role, content, url, pushImage } = record
  const type = numberOf(record.type)
  if (ANALYSES.includes(type)) return true
  const { text, taskId } = fieldsOf(jsonOf(record.data))
  if (CARDS.includes(type) && firstOf(record.data, record.price) !== undefined) return true
  if (type === RECORD_TYPES.researchReport && (textOf(text) || textOf(taskId))) return true
  if (textOf(content) || textOf(url) || extractPushImages(pushImage).length) return true
  const task = fieldsOf(record.fileTaskProgressVo)
  return !!textOf(task.id, task.name) && (role === 'CUSTOM' || task.role === 'CUSTOM' || role === 'AI')
}

/** The AI has said it unasked, so that it answers nothing. */
export const isProactive = ({ messageSource }: Fields): boolean => textOf(messageSource).toLowerCase() === 'proactive'

/** The records of a stored conversation, one for each message, that have something to show. */
export const filterConversationContents = (contents: unknown): Fields[] =>
  Array.isArray(contents) ? contents.filter(record => hasSomethingToShow(fieldsOf(record))) : []

/** The answer that a record keeps: thoughts and web pages in fields of their own, or all in one marked text. */
export function readStoredAnswer({ content, think, searchResult, exportable }: Fields): StreamAnswerParts {
  const marked = splitThinkResult(textOf(content))
  const hits = jsonOf(searchResult)
  const searchLinks = Array.isArray(hits) ? readSearchHits(hits) : marked.searchLinks
  return {
    ...marked,
    thinkContent: textOf(think) || marked.thinkContent,
    searchLinks,
    searchCount: searchLinks.length || marked.searchCount,
    exportable: exportable === true,
  }
}

/** The addresses of the pictures that were sent along with an answer. */
export const extractPushImages = (pushImage: unknown): string[] => pushImageList({ data: jsonOf(pushImage) })

/** A user's message is kept as its text and the addresses of its pictures and documents, all joined by commas. */
export function splitStoredUserContent(content: unknown): { text: string; images: string[]; files: NamedFile[] } {
  const images = new Set<string>()
  const documents = new Set<string>()
  const texts = textOf(content)
    .split(',')
    .filter(part => {
      const address = part.trim()
      const isFile = isOfficeDocumentLink(address) || isStoredFile(address)
      const kind = isImageUrl(address) ? images : isFile ? documents : undefined
      if (!kind || !/^https?:\/\/\S+$/i.test(address)) return true
      kind.add(address)
      return false
    })
  const files = [...documents].map(url => ({ url, name: fileNameFromUrl(url) || translateText('未知文件') }))
  return { text: texts.join(',').trim(), images: [...images], files }
}
