import { readLocalFile, type LocalFile } from './files'
import { orCancelled, shellPlugin } from './native/shell'

/** What reads codes comes with the first use, in two files where the phone cannot do it by itself. */
export async function loadReader() {
  const { default: Reader } = await import('qr-scanner')
  const engine = await Reader.createQrEngine()
  if (engine instanceof Worker) engine.terminate()
  return Reader
}

/** Opens the phone's own scanner and answers what the code says; undefined where only the browser's camera can be used. */
export const scanWithPhone = async (): Promise<string | 'cancelled' | undefined> => shellPlugin('scanCode')?.().catch(orCancelled)

/**
 * Shows the camera in `film` and hears the first code that it sees. Rejects when there is no camera, or it may not be used. Call
 * the answer to end it.
 */
export async function watchForCode(film: HTMLVideoElement, hear: (text: string) => void): Promise<() => void> {
  const Reader = await loadReader()
  const reader = new Reader(film, ({ data }) => (reader.stop(), hear(data)), { returnDetailedScanResult: true })
  await reader.start().catch(error => {
    reader.destroy()
    throw error
  })
  return () => reader.destroy()
}

/** What the code in a picture says; rejects when there is none. */
export async function readCodeIn(picture: LocalFile): Promise<string> {
  const [Reader, content] = await Promise.all([loadReader(), readLocalFile(picture.path)])
  return (await Reader.scanImage(content!, { returnDetailedScanResult: true })).data
}
