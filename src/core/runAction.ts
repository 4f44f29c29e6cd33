import { showOverlay, showToast } from '@/platform/feedback'
import { toastError } from './toasts'

interface Words {
  /** While it runs, nothing else can be pressed. */
  during?: string
  done?: string
  /** Where a failure has no word of its own. */
  failed?: string
}

/** Does what the user has asked for and says how it went. Answers whether it was done. */
export async function runAction(work: () => Promise<unknown>, { during = '处理中...', done, failed }: Words): Promise<boolean> {
  const endOverlay = showOverlay(during)
  try {
    await work()
  } catch (error) {
    endOverlay()
    toastError(error, failed)
    return false
  }
  endOverlay()
  if (done) showToast({ text: done, kind: 'success' })
  return true
}

/** The same for what changes a list on the page: the list is loaded again once it is done. */
export const runActionThen =
  (reload: () => unknown) =>
  async (work: () => Promise<unknown>, words: Words): Promise<boolean> => {
    const isDone = await runAction(work, words)
    if (isDone) void reload()
    return isDone
  }
