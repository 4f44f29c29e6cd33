import { isIosDevice } from './device'

const USUAL_PX = 17
/** Up to here every page holds. */
const LARGEST = 1.6

/** Other phones enlarge the text of web views themselves. An iPhone tells its user's wish by the size of one of its fonts alone. */
export function followTextSize(): void {
  if (!isIosDevice()) return
  const sample = document.createElement('p')
  sample.style.font = '-apple-system-body'
  document.body.append(sample)
  const factor = Math.min(LARGEST, parseFloat(getComputedStyle(sample).fontSize) / USUAL_PX)
  sample.remove()
  document.documentElement.style.setProperty('-webkit-text-size-adjust', `${Math.round(factor * 100)}%`)
}
