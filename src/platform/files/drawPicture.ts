import { keepFile, readLocalFile } from './local'

/** A local picture, ready to be drawn. Rejects when it is gone or no picture. */
export async function readPicture(path: string): Promise<ImageBitmap> {
  const file = await readLocalFile(path)
  if (!file) throw new Error('File is gone')
  return createImageBitmap(file)
}

/** Keeps what is drawn as a local picture of this size. */
export async function drawPicture(
  { width, height }: { width: number; height: number },
  draw: (pen: OffscreenCanvasRenderingContext2D) => void,
): Promise<string> {
  const canvas = new OffscreenCanvas(width, height)
  draw(canvas.getContext('2d')!)
  return keepFile(await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.92 }), 'picture.jpg').path
}
