/** What a message needs to take pictures that the agent sends after its answer. */
export interface PictureMessage {
  role: string
  content: string
  images?: string[]
  /** What the pictures were found by. */
  conversationKeywords?: string[]
  card?: unknown
  hideAiMessageShell?: boolean
}

const merged = (known: string[] = [], added: string[]): string[] => [...new Set([...known, ...added])]

/** Adds pictures to the latest answer that can show them, each once; answers where it stands, -1 without one. */
export function mergePushedImages(messages: PictureMessage[], images: string[], keywords: string[] = []): number {
  if (!images.length) return -1
  const index = messages.findLastIndex(({ role, card, hideAiMessageShell }) => role === 'ai' && !card && !hideAiMessageShell)
  const message = messages[index]
  if (!message) return -1
  const missing = images.filter(address => !message.content.includes(address))
  message.images = merged(message.images, missing)
  if (keywords.length) message.conversationKeywords = merged(message.conversationKeywords, keywords)
  return index
}
