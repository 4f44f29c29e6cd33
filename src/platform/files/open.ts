import { orCancelled, shellPlugin } from '../native/shell'
import { readLocalFile } from './local'

/** A name that is only a name, wherever the file is put. */
const safeFileName = (name: string): string =>
  name
    .replace(/[\\/:*?"<>|\r\n\t]/g, '_')
    .replace(/^\.+/, '')
    .trim() || 'download'

/** A browser puts what it is given into its downloads. */
export function saveInBrowser(content: Blob, name: string): void {
  const link = document.createElement('a')
  link.href = URL.createObjectURL(content)
  link.download = safeFileName(name)
  link.click()
  // The browser reads the address a little later than the click.
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000)
}

/**
 * Hands a local file to the phone's viewer or to the app that the user chooses there. A browser saves it instead; it must
 * not show it itself, for a page from outside would then run beside the app, with the session in reach.
 */
export async function openInSystemViewer(path: string, name: string): Promise<'opened' | 'saved'> {
  const content = await readLocalFile(path)
  if (!content) throw new Error('File is gone')
  const open = shellPlugin('openDocument')
  if (open) {
    await open(content, safeFileName(name))
    return 'opened'
  }
  saveInBrowser(content, name)
  return 'saved'
}

/** Lets the user send a local file to another app. A browser saves it instead, as does a phone that cannot share it. */
export async function shareLocalFile(path: string, name: string): Promise<'shared' | 'cancelled' | 'saved'> {
  const share = shellPlugin('shareFile')
  const content = share && (await readLocalFile(path))
  if (content) {
    const outcome = await share(content, safeFileName(name))
      .then(() => 'shared' as const, orCancelled)
      .catch(() => undefined)
    if (outcome) return outcome
  }
  return (await openInSystemViewer(path, name)) === 'saved' ? 'saved' : 'shared'
}
