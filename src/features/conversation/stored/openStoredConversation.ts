import { RECORD_TYPES, TALK_TYPES } from '@/api/conversations'
import { jsonOf, textOf, type Fields } from '@/core/answer'
import { LONG_CONVERSATION_PAGE } from '@/core/navigation'
import { GENERATION_KINDS } from '@/features/generation/kinds'
import { translateText } from '@/i18n'
import { openPage, pageUrl, usePage } from '@/platform/pages'
import { storage } from '@/platform/storage'
import type { StoredConversation, StoredEntry } from '@/features/conversation/types'

interface OwnPage {
  page: string
  query?: (contents: readonly Fields[]) => Record<string, string>
  /** Where the page looks for the records. */
  recordsKey?: string
}

const roleOf = (record: Fields): string => textOf(record.role).toUpperCase()

const transcriptOf = (contents: readonly Fields[]): string => {
  const user = translateText('用户')
  return contents.map(record => `${roleOf(record) === 'USER' ? user : 'AI'}: ${textOf(record.content)}`).join('\n\n')
}

const generation = (type: string): OwnPage => ({
  page: '/packageQuorvaneai/pages/generateContent/generateContent',
  query: () => ({ type }),
  recordsKey: 'generateContentHistoryContents',
})

/** The conversations that have a page of their own, by `selectedType`. All others open in the long conversation. */
export const SELECTED_TYPE_ROUTES: Readonly<Record<number, OwnPage>> = {
  [TALK_TYPES.planning]: {
    page: '/packagePublish/publish/humanMachine',
    query: contents => ({ contents: contents.length ? JSON.stringify(contents) : '' }),
  },
  [TALK_TYPES.publishing]: { page: '/packagePublish/publish/aiPublish', recordsKey: 'aiPublishHistoryContents' },
  [TALK_TYPES.research]: { page: '/packagePublish/publish/researchDebate', recordsKey: 'researchDebateHistoryContents' },
  [TALK_TYPES.decision]: {
    page: '/packageDecision/pages/treedialectical/treedialectical',
    query: contents => ({ content: transcriptOf(contents) }),
  },
  ...Object.fromEntries(
    GENERATION_KINDS.flatMap(({ selectedType, agent }) => (selectedType && agent ? [[selectedType, generation(agent)]] : [])),
  ),
}

/** Research of which only the questions and the report are kept, which reads as any other chat. */
const isPlainTranscript = (contents: readonly Fields[]): boolean =>
  contents.length === 1 ||
  (contents.length > 0 &&
    contents.every(
      record =>
        roleOf(record) === 'USER' ||
        Number(record.type) === RECORD_TYPES.researchReport ||
        textOf(record.content) === '深度研究完成',
    ))

/** The page that a stored conversation belongs to; undefined when the long conversation can show it. */
export const ownPageOf = ({ selectedType = 0, contents }: StoredConversation): OwnPage | undefined =>
  selectedType === TALK_TYPES.decision && isPlainTranscript(contents) ? undefined : SELECTED_TYPE_ROUTES[selectedType]

/** The conversation that `openStoredConversation` has opened the calling page with, for `ConversationPage.open`. */
export function takeStoredConversation(): StoredEntry | undefined {
  const { route, query } = usePage()
  const { isFromHistory, memoryId, executeTaskId, contents } = query
  if (isFromHistory !== 'true') return undefined
  const key = Object.values(SELECTED_TYPE_ROUTES).find(({ page }) => page === `/${route}`)?.recordsKey
  const records = contents || !key ? jsonOf(contents) : storage.get(key)
  if (key) storage.remove(key)
  return { memoryId, executeTaskId, contents: Array.isArray(records) ? records : undefined }
}

/** Opens a stored conversation on the page that it belongs to. */
export function openStoredConversation(conversation: StoredConversation): boolean {
  const { memoryId, contents, id, title, executeTaskId } = conversation
  const own = ownPageOf(conversation)
  if (own) {
    if (own.recordsKey) storage.set(own.recordsKey, contents)
    return openPage(pageUrl(own.page, { ...own.query?.(contents), memoryId, isFromHistory: true, executeTaskId }))
  }
  if (executeTaskId) return openPage(pageUrl(LONG_CONVERSATION_PAGE, { executeTaskId }))
  storage.set('pendingSelectConversation', { id, memoryId, title })
  return openPage(LONG_CONVERSATION_PAGE)
}
