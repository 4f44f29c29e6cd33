import { watch } from 'vue'
import { onPageShow } from '@/platform/pages'
import { storage } from '@/platform/storage'
import type { ConversationPage } from './types'

/**
 * Something that waits in a conversation until the user has bought what it lacks, on another page or in another run of the
 * app. `pending` is the storage key of what waits, `success` the one under which whoever sells leaves word. `goOn` runs whenever
 * the conversation comes on the screen, and is told whether there is such word; while it answers false, the matter goes on
 * waiting.
 */
export function useWaiting<What extends object>(
  talk: ConversationPage,
  keys: { pending: string; success: string },
  goOn: (what: What, isBought: boolean) => Promise<boolean>,
) {
  let isRunning = false
  const forget = () => Object.values(keys).forEach(storage.remove)

  async function check(): Promise<void> {
    const waiting = storage.get<What & { memoryId: string }>(keys.pending)
    if (isRunning || waiting?.memoryId !== talk.conversation.id) return
    isRunning = true
    const isOver = await goOn(waiting, !!storage.get(keys.success)).finally(() => (isRunning = false))
    if (isOver) forget()
  }
  onPageShow(check, { isLate: true })
  watch(() => talk.conversation.id, check)

  return {
    forget,
    wait(what: What) {
      storage.remove(keys.success)
      storage.set(keys.pending, { ...what, memoryId: talk.conversation.id })
    },
  }
}
