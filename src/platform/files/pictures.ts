import { remote, type Remote } from '../remote'
import { keepFile, loadableUrl, readLocalFile } from './local'
import type { PictureWork } from './pictureWork'

const LONGEST_SIDE = 2560

async function startWork(): Promise<{ work: Remote<PictureWork> }> {
  const { default: program } = await import('./pictureWork.ts?script')
  const worker = new Worker(URL.createObjectURL(new Blob([program], { type: 'text/javascript' })), { type: 'module' })
  // The next picture gets another.
  worker.onerror = () => (running = undefined)
  return { work: remote<PictureWork>(worker) }
}

let running: ReturnType<typeof startWork> | undefined
const pictureWork = () =>
  (running ??= startWork().catch(error => {
    running = undefined
    throw error
  }))

/** A photo at most this large; any other file, and a photo that would not get smaller, as it is. */
export async function shrinkPicture(file: File): Promise<Blob> {
  if (file.type !== 'image/jpeg') return file
  try {
    const small = await (await pictureWork()).work.shrink(file, LONGEST_SIDE)
    return small && small.size < file.size ? small : file
  } catch {
    return file
  }
}

/** A local picture as it can be shown, with its size in pixels. Rejects when it is gone or no picture. */
export async function openPicture(path: string): Promise<{ src: string; width: number; height: number }> {
  const image = new Image()
  image.src = await loadableUrl(path)
  await image.decode()
  return { src: image.src, width: image.naturalWidth, height: image.naturalHeight }
}

/** Keeps a part of a local picture as a picture of its own, of this size. */
export async function cutPicture(
  path: string,
  part: { x: number; y: number; width: number; height: number },
  size: { width: number; height: number },
): Promise<string> {
  const file = await readLocalFile(path)
  if (!file) throw new Error('File is gone')
  const { work } = await pictureWork()
  return keepFile(await work.cut(file, part, size), 'picture.jpg').path
}
