import { translateText } from '@/i18n'
import { showOverlay } from '@/platform/feedback'
import { currentPage, onAnyPageShow } from '@/platform/pages'

/**
 * Covers the page while something is on its way; `say` changes the words, and an empty text uncovers the page. When the user
 * leaves the page meanwhile, `signal` ends the work and the answer is undefined.
 */
export async function whileLoading<T>(
  work: (signal: AbortSignal, say: (text: string) => void) => Promise<T>,
  text = translateText('加载中'),
): Promise<T | undefined> {
  const page = currentPage()
  const leaving = new AbortController()
  const stopWatching = onAnyPageShow(shown => void (shown !== page && leaving.abort()))
  let hide = showOverlay(text)
  const say = (next: string) => {
    hide()
    hide = next ? showOverlay(next) : () => {}
  }
  try {
    const result = await work(leaving.signal, say)
    return leaving.signal.aborted ? undefined : result
  } catch (error) {
    if (leaving.signal.aborted) return undefined
    throw error
  } finally {
    stopWatching()
    hide()
  }
}
