import { isOfficeDocumentLink } from '@/features/files/fileTypes'
import { QUICK_REQUESTS } from '@/features/generation/kinds'
import { fileNameFromUrl } from '@/platform/files'
import { splitStoredUserContent } from './stored/records'
import type { Draft, NamedFile, Part } from './types'

/** Kinds of documents that can be asked for with a tap. The agent finds the chosen one in front of the text. */
export const QUICK_GENERATE_LABELS: readonly string[] = QUICK_REQUESTS.map(({ label }) => label)

const QUICK_LABEL_SEPARATOR = '\u001F'
const QUOTE_SEPARATOR = '\u001E'

export const emptyDraft = (): Draft => ({ text: '', label: '', quote: '', images: [], files: [] })

/** A label or a quote alone asks nothing. */
export const isEmptyDraft = ({ text, images, files }: Draft): boolean => !text.trim() && !images.length && !files.length

/** What the user wrote may hold anything but our own separators. */
const cleaned = (text: string): string => text.replaceAll(QUICK_LABEL_SEPARATOR, '').replaceAll(QUOTE_SEPARATOR, '').trim()

/** A message as it is sent and stored: one text, with the addresses of its attachments behind it. */
export function encodeUserMessage({ label, quote, text, images, files }: Draft): string {
  const before = (part: string, separator: string) => (cleaned(part) ? cleaned(part) + separator : '')
  const words = before(label, QUICK_LABEL_SEPARATOR) + before(quote, QUOTE_SEPARATOR) + cleaned(text)
  return [words, ...images, ...files.map(({ url }) => url)].filter(Boolean).join(',')
}

export function parseUserMessage(stored: unknown): Draft {
  const { text, images, files } = splitStoredUserContent(stored)
  const [label = '', ...request] = text.split(QUICK_LABEL_SEPARATOR)
  const hasLabel = request.length > 0 && QUICK_GENERATE_LABELS.includes(label)
  const words = hasLabel ? request.join(QUICK_LABEL_SEPARATOR) : text
  const [quote = '', ...rest] = words.split(QUOTE_SEPARATOR)
  return {
    label: hasLabel ? label : '',
    quote: rest.length ? quote.trim() : '',
    text: (rest.length ? rest.join(QUOTE_SEPARATOR) : words).trim(),
    images,
    files,
  }
}

/** Takes the addresses of documents out of a text, which reads on without them. */
function liftDocuments(text: string): { text: string; documents: NamedFile[] } {
  const names = new Map<string, string>()
  const rest = text.replace(/https?:\/\/[^\s,，。、；]+/gi, url => {
    if (!isOfficeDocumentLink(url)) return url
    names.set(url, fileNameFromUrl(url))
    return ''
  })
  const documents = [...names].map(([url, name]) => ({ url, name }))
  if (!documents.length) return { text: text.trim(), documents }
  const joined = rest.replace(/\s*[,，]\s*[,，]|\s+[,，]/g, '，').replace(/[ \t\u00A0]{2,}/g, ' ')
  return { text: joined.replace(/^[,，\s]+|[,，\s]+$/g, ''), documents }
}

/** What the user's message shows. */
export function partsOfDraft({ quote, text, images, files }: Draft): Part[] {
  const { text: words, documents } = liftDocuments(text)
  const all = [...files, ...documents.filter(({ url }) => !files.some(file => file.url === url))]
  return [
    ...(images.length ? [{ kind: 'pictures' as const, images }] : []),
    ...(all.length ? [{ kind: 'files' as const, files: all }] : []),
    ...(quote.trim() ? [{ kind: 'quote' as const, text: quote.trim() }] : []),
    ...(words ? [{ kind: 'text' as const, text: words }] : []),
  ]
}
