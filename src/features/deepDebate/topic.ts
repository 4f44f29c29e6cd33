import { translateText } from '@/i18n'

const DEBATE_TOPIC_TEXT_PATTERN = /[A-Za-z0-9\u4E00-\u9FFF\u3400-\u4DBF\uF900-\uFAFF\u3040-\u30FF\uAC00-\uD7AF]/
const EMOJI_PATTERN =
  /[\u{1F300}-\u{1F3FF}\u{1F400}-\u{1F64F}\u{1F680}-\u{1F6FF}\u{1F900}-\u{1F9FF}\u2600-\u27BF]|[\uFE00-\uFE0F]/gu

/** Why nobody can argue about this; undefined when they can. Pictures and documents need no words. */
export function debateTopicRefusal(text: string): string | undefined {
  const topic = text.replaceAll(/\s/g, '')
  if (!topic || DEBATE_TOPIC_TEXT_PATTERN.test(topic)) return undefined
  const isEmoji = !topic.replaceAll(EMOJI_PATTERN, '')
  return translateText(isEmoji ? '请输入有效文字，不能仅为表情' : '请输入有效文字，不能仅为符号')
}
