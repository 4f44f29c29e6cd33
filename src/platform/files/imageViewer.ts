import { currentPage, onAnyPageShow } from '../pages'
import { loadableUrl } from './local'

/** Shows pictures over the whole screen, one at a time. A back press closes them, and so does another page. */
export async function showImages(addresses: readonly string[], start = 0): Promise<void> {
  const [{ showImagePreview }, ...images] = await Promise.all([import('vant/es/image-preview'), ...addresses.map(loadableUrl)])
  const page = currentPage()
  const close = () => {
    viewer?.close()
    return true
  }
  const viewer = showImagePreview({
    images,
    startPosition: start,
    closeOnPopstate: false,
    onClose() {
      stopWatching()
      page?.backHandlers.splice(page.backHandlers.indexOf(close), 1)
    },
  })
  page?.backHandlers.push(close)
  const stopWatching = onAnyPageShow(shown => void (shown !== page && close()))
}
