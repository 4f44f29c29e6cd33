import { translateText } from '@/i18n'
import { showOverlay } from '@/platform/feedback'
import { onceLeft } from '@/platform/pages'

/**
 * Covers the page while something is on its way; `say` changes the words, and an empty text uncovers the page. When the user
 * leaves the page or stops waiting, `signal` ends the work and the answer is undefined.
 */
export async function whileLoading<T>(
  work: (signal: AbortSignal, say: (text: string) => void) => Promise<T>,
  text = translateText('加载中'),
): Promise<T | undefined> {
  const leaving = new AbortController()
  const leave = () => leaving.abort()
  const left = new Promise<undefined>(resolve => leaving.signal.addEventListener('abort', () => resolve(undefined)))
  const stopWatching = onceLeft(leave)
  let hide = showOverlay(text, leave)
  const say = (next: string) => {
    hide()
    hide = next ? showOverlay(next, leave) : () => {}
  }
  try {
    return await Promise.race([left, work(leaving.signal, say)])
  } finally {
    stopWatching()
    hide()
  }
}
