import { listOf } from '@/core/answer'
import { ownKey } from '@/core/session'
import { storage } from '@/platform/storage'

/** Messages that the user has reported, or heard. They stay so when the session ends. */
type Mark = 'reportedMsgIds' | 'chatAudioPlayedIds'
const REMEMBERED = 500

/** Older versions stored them for the session. */
export const markedMessages = (mark: Mark): string[] => listOf(storage.get(ownKey(mark)) ?? storage.get(mark)).map(String)

export const markMessage = (mark: Mark, id: string): void =>
  void storage.set(ownKey(mark), [...new Set([...markedMessages(mark), id])].slice(-REMEMBERED))
