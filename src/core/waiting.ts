import { showOverlay, showToast } from '@/platform/feedback'
import { currentPage, onceClosed, onceLeft, whenInFront, type Page } from '@/platform/pages'
import { fieldsOf } from './answer'
import { session } from './session'

/**
 * Covers the page while something is fetched; `say` changes the words, and an empty text uncovers the page. A back press, "停止等待"
 * or another page end the wait: `signal` tells the work, and the answer is undefined.
 */
export async function whileLoading<T>(
  work: (signal: AbortSignal, say: (text: string) => void) => Promise<T>,
  text = '加载中',
): Promise<T | undefined> {
  const ending = new AbortController()
  const end = () => ending.abort()
  const ended = new Promise<undefined>(resolve => ending.signal.addEventListener('abort', () => resolve(undefined)))
  const stopWatching = onceLeft(end)
  let isOver = false
  let hide = showOverlay(text, end, 'stops')
  const say = (next: string) => {
    if (isOver) return
    hide()
    hide = next ? showOverlay(next, end, 'stops') : () => {}
  }
  try {
    return await Promise.race([ended, work(ending.signal, say)])
  } finally {
    isOver = true
    stopWatching()
    hide()
  }
}

/** Resolves once the page is in front, false when it is closed instead. */
const comesBack = (page: Page): Promise<boolean> =>
  new Promise(resolve => {
    if (currentPage() === page) return resolve(true)
    onceClosed(page, () => resolve(false))
    whenInFront(page, () => resolve(true))
  })

/**
 * Sends something that cannot be called back. Nothing on the page can be pressed or left meanwhile, nor typed unless it `letsType`; a
 * back press, or a long wait, offers "停止等待". Answers, or rejects, when the page is in front again; undefined when the user has
 * stopped waiting, as `stopped` tells the work too, or the page is closed. What has to follow in any case belongs into `work`, what
 * happens on the screen behind this.
 */
export async function whileSending<T>(
  work: (stopped: AbortSignal) => Promise<T>,
  text = '处理中...',
  letsType?: boolean,
): Promise<T | undefined> {
  const page = currentPage()
  const { token } = session
  const stopping = new AbortController()
  const { signal } = stopping
  const isStopped = new Promise<void>(resolve => signal.addEventListener('abort', () => resolve()))
  const hide = showOverlay(text, () => stopping.abort(), 'offersToStop', letsType)
  const [outcome] = await Promise.allSettled([Promise.race([isStopped, work(signal)])])
  hide()
  if (signal.aborted) {
    showToast('可能已经完成，再试之前请先查看')
    return undefined
  }
  if (page && !(await comesBack(page))) return undefined
  if (outcome.status === 'rejected') {
    // The user has signed in again by now, and "expired" is no longer true.
    const hasExpired = fieldsOf(outcome.reason).statusCode === 401 && token !== session.token
    throw hasExpired ? { message: '刚才没有提交成功，请再试一次' } : outcome.reason
  }
  return outcome.value as T
}
