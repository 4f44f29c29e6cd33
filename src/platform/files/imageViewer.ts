import { ref } from 'vue'
import { showToast } from '../feedback'
import { addBackHandler, currentPage, onAnyPageShow } from '../pages'
import { loadableUrl } from './local'

/** A picture that is pinched smaller than this closes the viewer. */
const CLOSING_SIZE = 0.9

/** The address of the picture in sight, where the user may keep it; else empty. */
export const savablePicture = ref('')

interface ViewerOptions {
  /** Hears which picture is in sight. */
  onChange?: (index: number) => void
  /** The user is offered to keep those that lie on a server. */
  canSave?: boolean
}

/** Ends what the open viewer listens to. */
let release = () => {}

/** Shows pictures over the whole screen, one at a time. A back press closes them, and so does another page. */
export async function showImages(
  addresses: readonly string[],
  start = 0,
  { onChange, canSave }: ViewerOptions = {},
): Promise<void> {
  const page = currentPage()
  const loading = Promise.all([import('vant/es/image-preview'), ...addresses.map(loadableUrl)])
  const loaded = await loading.catch(() => showToast('网络错误，请稍后再试'))
  if (!loaded || page !== currentPage()) return
  const [{ showImagePreview }, ...images] = loaded
  // A double tap asks twice, for the one viewer that there is.
  release()
  const close = () => {
    viewer?.close()
    return true
  }
  const look = (index: number) => {
    savablePicture.value = canSave && images[index]?.startsWith('http') ? images[index] : ''
  }
  look(start)
  release = () => {
    release = () => {}
    savablePicture.value = ''
    stopWatching()
    stopHolding()
  }
  let size = 1
  const viewer = showImagePreview({
    images,
    startPosition: start,
    closeable: true,
    closeOnPopstate: false,
    onChange: index => {
      look(index)
      onChange?.(index)
    },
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
