import { fieldsOf, rowsOf, splitTexts, textOf, type Fields } from '@/core/answer'
import { LONG_CONVERSATION_PAGE } from '@/core/navigation'
import { useAttachments } from '@/features/attachments/useAttachments'
import { parsePageUrl } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { addToDraft } from './keptDraft'
import { whenPageIdle } from './livingConversations'
import type { ConversationPage, Draft, NamedFile } from './types'

/** What other pages leave in the storage for the AI page that they open, and how it is read. */
const HAND_OFFS = {
  /** An entry of the history to open. */
  pendingSelectConversation: (value: unknown) => {
    const { id, memoryId, title } = fieldsOf(value)
    return { id: textOf(id), memoryId: textOf(memoryId), title: textOf(title) }
  },
  quorvaneMode: (value: unknown) => textOf(value),
  quorvaneDeepDebateSelected: Boolean,
  pendingDecisionTypeForLongConversation: (value: unknown) => textOf(value),
  /** Help to publish something: the AI's, when `publishMode` says so. */
  navigateToQuorvane: Boolean,
  publishMode: (value: unknown) => textOf(value),
  preSelectedPublishType: (value: unknown) => textOf(value),
  /** Goes out with the next question, as these do: */
  pendingMessageForLongConversation: (value: unknown) => textOf(value),
  pendingImagesForLongConversation: (value: unknown) => splitTexts(value),
  pendingFilesForLongConversation: (value: unknown) =>
    rowsOf(value)
      .map(({ name, url }): NamedFile => ({ name: textOf(name), url: textOf(url) }))
      .filter(({ url }) => url),
  /** Files that have yet to be uploaded. */
  pendingLocalFilesForLongConversation: (value: unknown) =>
    rowsOf(value)
      .map(({ path, name }) => ({ path: textOf(path), name: textOf(name) }))
      .filter(({ path }) => path),
  /** Go to the last conversation, on the first opening only. */
  restoreLastLongConversationOnBack: Boolean,
  /** A goal for the AI to plan. */
  humanMachinePlanInitialMessage: (value: unknown) => textOf(value),
  autoSendTeamCreatedMessage: Boolean,
  autoSendTeamUpdatedMessage: Boolean,
  /** A task of the board that the AI is to do. */
  taskBoardAITask: (value: unknown) => ({ content: textOf(fieldsOf(value).content) }),
}
type HandOffs = { [Key in keyof typeof HAND_OFFS]?: ReturnType<(typeof HAND_OFFS)[Key]> }

/** Leaves this for the AI page that opens next; what is empty goes. */
export function leaveHandOffs(left: HandOffs): void {
  for (const [key, value] of Object.entries(left)) {
    const isEmpty = !value || (Array.isArray(value) && !value.length)
    if (isEmpty) storage.remove(key)
    else storage.set(key, value)
  }
}

/** Takes what was left under these keys; what was not left is absent. */
export function takeHandOffs<Key extends keyof HandOffs>(...keys: Key[]): Pick<HandOffs, Key> {
  const taken: Fields = {}
  for (const key of keys) {
    const value = storage.get(key)
    storage.remove(key)
    if (value) taken[key] = HAND_OFFS[key](value)
  }
  return taken as Pick<HandOffs, Key>
}

/** A question from another page, with all that belongs to it. */
export function takeQuestion(): Pick<Draft, 'text' | 'images' | 'files'> {
  const left = takeHandOffs(
    'pendingMessageForLongConversation',
    'pendingImagesForLongConversation',
    'pendingFilesForLongConversation',
  )
  const { pendingMessageForLongConversation: text = '' } = left
  const { pendingImagesForLongConversation: images = [], pendingFilesForLongConversation: files = [] } = left
  return { text, images, files }
}

// One that was sent before the app was started is not sent any more: whoever is signed in now may be somebody else.
addToDraft(parsePageUrl(LONG_CONVERSATION_PAGE).route, takeQuestion())

/** The question stands in the composer until the answer before it is over, and goes to the conversation that it was meant for. */
export function sendWhenIdle(talk: ConversationPage, question: Partial<Draft>): void {
  talk.setAside(question)
  whenPageIdle(talk, () => !talk.canStop && talk.draft.text === question.text && talk.send())
}

/** Does with what was left what every AI page does: opens the conversation, and sends the question with all that belongs to it. */
export async function takeOver(talk: ConversationPage, left: HandOffs): Promise<void> {
  const { draft } = talk
  const { pendingSelectConversation: entry, quorvaneMode: mode, pendingMessageForLongConversation: text } = left
  const { pendingImagesForLongConversation: images = [], pendingFilesForLongConversation: files = [] } = left
  if (entry?.id) await talk.open(entry)
  if (mode) talk.switchMode(mode)
  if (text) return sendWhenIdle(talk, { text, images, files })
  draft.images = [...new Set([...draft.images, ...images])]
  draft.files.push(...files.filter(({ url }) => !draft.files.some(known => known.url === url)))
  const localFiles = left.pendingLocalFilesForLongConversation
  if (localFiles?.length) void useAttachments(draft).uploadDocuments(localFiles)
}
