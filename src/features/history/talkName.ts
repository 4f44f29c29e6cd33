import { isSecretaryTalk, TALK_TYPES, type ConversationLogEntry } from '@/api/conversations'
import { translateText } from '@/i18n'

/** What a talk is called in the history. The secretary goes by one name, and what was to be published by that of its kind. */
export function talkName(entry: ConversationLogEntry): string {
  if (isSecretaryTalk(entry)) return translateText('硅基秘书')
  return entry.selectedType === TALK_TYPES.publishing ? translateText(entry.title) : entry.title
}
