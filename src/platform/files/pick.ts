import { shellPlugin } from '../native/shell'
import { keepFile, type LocalFile } from './local'
import { shrinkPicture } from './pictures'

export interface PickOptions {
  /** What the chooser offers; any file without it. */
  kinds?: readonly ('image' | 'video')[]
  /** Endings that the chooser offers instead, as in ".pdf,.doc". People can get around it. */
  filter?: string
  max?: number
  /** Only the camera, only the album, or the user's choice. */
  sources?: readonly ('album' | 'camera')[]
  /** Large photos come in a size that is still good to look at. */
  compressed?: boolean
  /** The chooser's heading, and the longest recording, where it is not the browser's own. */
  title?: string
  maxSeconds?: number
  /** Hears how many files went beyond `max`: not every chooser can count. */
  onLeftOut?: (count: number) => void
}

/** Answers no file when the user backs out. */
type Chooser = (options: PickOptions) => Promise<File[]>

let endPrevious = () => {}

const browserChooser: Chooser = ({ kinds = [], filter, max = 1, sources = [] }) => {
  // A chooser that closed without a word ends at the latest here.
  endPrevious()
  return new Promise(resolve => {
    const input = document.createElement('input')
    const end = () => {
      input.remove()
      resolve([...(input.files ?? [])])
    }
    endPrevious = end
    input.type = 'file'
    input.hidden = true
    input.multiple = max > 1
    input.accept = filter ?? kinds.map(kind => `${kind}/*`).join(',')
    if (sources.length === 1 && sources[0] === 'camera') input.capture = 'environment'
    input.onchange = input.oncancel = end
    document.body.append(input)
    input.click()
  })
}

/** Opens the phone's own chooser; rejects when that fails. */
export async function pickFiles(options: PickOptions = {}): Promise<LocalFile[] | 'cancelled'> {
  const { max = 1, compressed, onLeftOut } = options
  const chosen = await (shellPlugin<Chooser>('chooseFiles') ?? browserChooser)(options)
  if (!chosen.length) return 'cancelled'
  if (chosen.length > max) onLeftOut?.(chosen.length - max)
  const files: LocalFile[] = []
  // One after the other: a phone has no room for many opened photos.
  for (const file of chosen.slice(0, max)) {
    files.push(keepFile(compressed ? await shrinkPicture(file) : file, file.name || 'file'))
  }
  return files
}
