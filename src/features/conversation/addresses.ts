import type { Conversation } from './types'

/** The web addresses that a text or a list of texts consists of, joined by commas; none when it says anything else. */
export function splitUrlList(value: unknown): string[] {
  const texts = [value].flat().filter(entry => typeof entry === 'string' && entry.trim()) as string[]
  const parts = texts.flatMap(text => text.trim().split(/\s*,\s*(?=https?:\/\/)/i))
  return parts.every(part => /^https?:\/\/\S+$/i.test(part)) ? parts : []
}

/** An address that Markdown or HTML shows as a picture. */
const PICTURE_IN_TEXT = /!\[[^\]]*\]\(\s*<?([^\s)>]+)|\ssrc=["']([^"']+)/g

/** The pictures and videos that a conversation shows already. */
export function shownMedia({ messages }: Conversation): Set<string> {
  const shown = new Set<string>()
  for (const part of messages.flatMap(({ parts }) => parts)) {
    if (part.kind === 'pictures') part.images.forEach(image => shown.add(image))
    if (part.kind === 'video') shown.add(part.url)
    if (part.kind === 'answer')
      for (const [, markdown, html = ''] of part.resultContent.matchAll(PICTURE_IN_TEXT)) shown.add(markdown ?? html)
  }
  return shown
}
