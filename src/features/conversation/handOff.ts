import { fieldsOf, textOf, type Fields } from '@/core/answer'
import { storage } from '@/platform/storage'
import type { NamedFile } from './types'

/** What other pages leave in the storage for the AI page that they open, and how it is read. */
const HAND_OFFS = {
  /** An entry of the history to open. */
  pendingSelectConversation: (value: unknown) => {
    const { id, memoryId, title } = fieldsOf(value)
    return { id: textOf(id), memoryId: textOf(memoryId), title: textOf(title) }
  },
  quorvaneMode: (value: unknown) => textOf(value),
  quorvaneDeepDebateSelected: (value: unknown) => textOf(value) === '1',
  pendingDecisionTypeForLongConversation: (value: unknown) => textOf(value),
  /** Begin anew. */
  navigateToQuorvane: Boolean,
  publishMode: (value: unknown) => textOf(value),
  /** Goes out with the next question, as these do: */
  pendingMessageForLongConversation: (value: unknown) => textOf(value),
  pendingImagesForLongConversation: (value: unknown) =>
    Array.isArray(value) ? value.map(url => textOf(url)).filter(Boolean) : [],
  pendingFilesForLongConversation: (value: unknown) =>
    (Array.isArray(value) ? value.map(fieldsOf) : [])
      .map(({ name, url }): NamedFile => ({ name: textOf(name), url: textOf(url) }))
      .filter(({ url }) => url),
  /** Still on the phone. */
  pendingLocalFilesForLongConversation: (value: unknown) =>
    (Array.isArray(value) ? value.map(fieldsOf) : [])
      .map(({ path, name }) => ({ path: textOf(path), name: textOf(name) }))
      .filter(({ path }) => path),
  /** Go to the last conversation, on the first opening only. */
  restoreLastLongConversationOnBack: Boolean,
  autoSendTeamCreatedMessage: Boolean,
  autoSendTeamUpdatedMessage: Boolean,
}
type HandOffs = { [Key in keyof typeof HAND_OFFS]?: ReturnType<(typeof HAND_OFFS)[Key]> }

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
