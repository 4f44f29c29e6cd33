import { isOnline } from '@/platform/device'
import { showToast } from '@/platform/feedback'
import { TransportError } from '@/platform/http'
import { isAnswered } from './answer'
import { toastError } from './toasts'
import { whileSending } from './waiting'

export interface Words {
  /** What covers the page; an empty text covers it without a word. */
  during?: string
  done?: string
  /** Where a failure has no word of its own. */
  failed?: string
  /** Said in its place where no answer came: the server may have done it, and the user is to look before they try again. */
  lost?: string
  /** In a chat the keyboard stays open, and the next message can be written meanwhile. */
  letsType?: boolean
}

/**
 * Does what the user has asked for and says how it went. Answers, with the page in front, whether it was done; false also when the
 * user no longer waits for it.
 */
export async function runAction(
  work: (stopped: AbortSignal) => Promise<unknown>,
  { during, done, failed, lost = failed, letsType }: Words,
): Promise<boolean> {
  try {
    if (!(await whileSending(stopped => work(stopped).then(() => true), during, letsType))) return false
  } catch (error) {
    // What has failed on the phone has not gone out.
    const isOver = isAnswered(error) || (error instanceof Error && !(error instanceof TransportError))
    toastError(error, isOver ? failed : lost)
    return false
  }
  if (done) showToast({ text: done, kind: 'success' })
  return true
}

/** The same for what changes a list on the page. The list is loaded again whatever the answer: the server may have done it all the same. */
export const runActionThen =
  (reload: () => unknown) =>
  async (work: Parameters<typeof runAction>[0], words: Words): Promise<boolean> => {
    const lost = isOnline() ? '可能已经完成，再试之前请先查看' : undefined
    const isDone = await runAction(work, { lost, ...words })
    void reload()
    return isDone
  }
