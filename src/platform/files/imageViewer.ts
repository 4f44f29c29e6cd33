import { addBackHandler, currentPage, onAnyPageShow } from '../pages'
import { loadableUrl } from './local'

/** Whoever makes a picture smaller than this wants to be rid of it. */
const CLOSING_SIZE = 0.9

/** Ends what the open viewer listens to. */
let release = () => {}

/**
 * Shows pictures over the whole screen, one at a time. A back press closes them, and so does another page. `onChange` hears
 * which of them is in sight.
 */
export async function showImages(addresses: readonly string[], start = 0, onChange?: (index: number) => void): Promise<void> {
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
  let size = 1
  const viewer = showImagePreview({
    images,
    startPosition: start,
    closeable: true,
    closeOnPopstate: false,
    onChange,
    onClose: () => release(),
    // A picture that was made small springs back when the fingers leave it.
    onScale: ({ scale }) => {
      if (scale === 1 && size < CLOSING_SIZE) close()
      size = scale
    },
  })
  const stopHolding = addBackHandler(close)
  const stopWatching = onAnyPageShow(shown => void (shown !== page && close()))
}
