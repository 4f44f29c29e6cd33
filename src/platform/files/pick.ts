import { showToast } from '../feedback'
import { orCancelled, shellPlugin, type ChooserOptions, type PhoneShell } from '../native/shell'
import { keepFile, type LocalFile } from './local'
import { shrinkPicture } from './pictures'

/** How large a file may be, and what to tell the user about one that is larger. */
export interface SizeLimit {
  megabytes: number
  text: string
}

export interface PickOptions extends ChooserOptions {
  /** Large photos come in a size that is still good to look at. */
  compressed?: boolean
  /** Hears how many files went beyond `max`: not every chooser can count. */
  onLeftOut?: (count: number) => void
  /** Larger files are left out. */
  limit?: SizeLimit
}

let endPrevious = () => {}

/** Answers no file when the user backs out. */
const browserChooser: PhoneShell['chooseFiles'] = ({ kinds = [], filter, max = 1, sources = [] }) => {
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
  const { max = 1, compressed, onLeftOut, limit, ...rest } = options
  const chosen = await (shellPlugin('chooseFiles') ?? browserChooser)({ ...rest, max }).catch(orCancelled)
  if (chosen === 'cancelled' || !chosen.length) return 'cancelled'
  if (chosen.length > max) onLeftOut?.(chosen.length - max)
  const files: LocalFile[] = []
  // One after the other: a phone has no room for many opened photos.
  for (const file of chosen.slice(0, max)) {
    const content = compressed ? await shrinkPicture(file) : file
    if (limit && content.size > limit.megabytes * 1024 * 1024) showToast(limit.text)
    else files.push(keepFile(content, file.name || 'file'))
  }
  return files.length ? files : 'cancelled'
}
