import { saveManualUserTags, type ManualUserTags } from '@/api/guideProfile'
import { isAnswered } from '@/core/answer'
import { ownKey } from '@/core/session'
import { storage } from '@/platform/storage'

/**
 * Sends what a newcomer has told of themselves. Nobody waits for it, as it only helps to recommend: the phone keeps what does not get
 * through, and sends that when the app or a session next begins.
 */
export async function sendUserTags(tags?: ManualUserTags): Promise<void> {
  const key = ownKey('unsentTags')
  if (tags) storage.set(key, tags)
  const unsent = storage.get<ManualUserTags>(key)
  if (!unsent) return
  try {
    await saveManualUserTags(unsent)
  } catch (failure) {
    if (!isAnswered(failure)) return
  }
  storage.remove(key)
}
