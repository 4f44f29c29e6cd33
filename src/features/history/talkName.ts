import { isSecretaryTalk, type ConversationLogEntry } from '@/api/conversations'
import { translateText } from '@/i18n'

/** What a talk is called in the history. The secretary goes by one name. */
export const talkName = (entry: ConversationLogEntry): string =>
  isSecretaryTalk(entry) ? translateText('硅基秘书') : entry.title
