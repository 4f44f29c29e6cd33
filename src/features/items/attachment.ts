import { fieldsOf, numberOf, parseJson, textOf } from '@/core/answer'
import { fileNameFromUrl } from '@/platform/files'

export interface Attachment {
  url: string
  name: string
  /** In bytes; undefined where the item does not tell. */
  size?: number
  /** The day of its upload, as the server has it. */
  date?: string
}

/** The document of an item: a JSON text with `url`, `name`, `size` and `date`, or only its address. */
export function readAttachment(value: unknown): Attachment | undefined {
  const text = textOf(value)
  const record = text.startsWith('{') ? fieldsOf(parseJson(text)) : { url: text }
  const url = textOf(record.url)
  if (!url) return undefined
  const size = record.size === undefined ? undefined : numberOf(record.size)
  return { url, name: textOf(record.name) || fileNameFromUrl(url), size, date: textOf(record.date) || undefined }
}
