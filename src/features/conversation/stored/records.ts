import { fieldsOf, firstOf, jsonOf, textOf, type Fields } from '@/core/answer'
import { isStoredFile } from '@/core/assets'
import { readSearchHits, splitThinkResult, type StreamAnswerParts } from '@/features/answers/answerText'
import { isImageUrl, isOfficeDocumentLink } from '@/features/files/fileTypes'
import { translateText } from '@/i18n'
import { fileNameFromUrl } from '@/platform/files'
import { pushImageList } from '@/realtime/agentVocabulary'
import type { NamedFile } from '@/features/conversation/types'

const ANALYSES = [4, 22, 23]
const RESEARCH_REPORT = 5
/** Offers for gold beans, what an answer costs, and companies. */
const CARDS = [13, 14, 47]

function hasSomethingToShow(record: Fields): boolean {
  const { type, role, content, url, pushImage } = record
  if (firstOf(type) !== undefined && ANALYSES.includes(Number(type))) return true
  const { text, taskId } = fieldsOf(jsonOf(record.data))
  if (CARDS.includes(Number(type)) && firstOf(record.data, record.price) !== undefined) return true
  if (Number(type) === RESEARCH_REPORT && (textOf(text) || textOf(taskId))) return true
  if (textOf(content) || textOf(url) || extractPushImages(pushImage).length) return true
  const task = fieldsOf(record.fileTaskProgressVo)
  return !!textOf(task.id, task.name) && (role === 'CUSTOM' || task.role === 'CUSTOM' || role === 'AI')
}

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
