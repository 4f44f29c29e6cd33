import { addBackHandler, currentPage, onAnyPageShow } from '../pages'
import { loadableUrl } from './local'

/** Ends what the open viewer listens to. */
let release = () => {}

/** Shows pictures over the whole screen, one at a time. A back press closes them, and so does another page. */
export async function showImages(addresses: readonly string[], start = 0): Promise<void> {
  const page = currentPage()
  const [{ showImagePreview }, ...images] = await Promise.all([import('vant/es/image-preview'), ...addresses.map(loadableUrl)])
  if (page !== currentPage()) return
  // A double tap asks twice, for the one viewer that there is.
  release()
  const close = () => {
    viewer?.close()
    return true
  }
  release = () => {
    release = () => {}
    stopWatching()
    stopHolding()
  }
  const viewer = showImagePreview({ images, startPosition: start, closeOnPopstate: false, onClose: () => release() })
  const stopHolding = addBackHandler(close)
  const stopWatching = onAnyPageShow(shown => void (shown !== page && close()))
}
