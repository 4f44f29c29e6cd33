import { serve } from '../remote'

/** Runs beside the app, which goes on answering the user while a large photo is read and written. */

interface Size {
  width: number
  height: number
}

async function draw(picture: ImageBitmap, part: Size & { x: number; y: number }, { width, height }: Size, quality: number) {
  const canvas = new OffscreenCanvas(width, height)
  const pen = canvas.getContext('2d')!
  // What is transparent would turn black.
  pen.fillStyle = 'white'
  pen.fillRect(0, 0, width, height)
  pen.drawImage(picture, part.x, part.y, part.width, part.height, 0, 0, width, height)
  return canvas.convertToBlob({ type: 'image/jpeg', quality })
}

const pictureWork = {
  /** Undefined for a picture whose longer side is not above `longest`. */
  async shrink(file: Blob, longest: number): Promise<Blob | undefined> {
    const picture = await createImageBitmap(file)
    const { width, height } = picture
    const scale = longest / Math.max(width, height)
    const size = { width: Math.round(width * scale), height: Math.round(height * scale) }
    return scale < 1 ? draw(picture, { x: 0, y: 0, width, height }, size, 0.85) : undefined
  },

  async cut(file: Blob, part: Size & { x: number; y: number }, size: Size): Promise<Blob> {
    return draw(await createImageBitmap(file), part, size, 0.92)
  },
}

export type PictureWork = typeof pictureWork

serve(globalThis as unknown as MessagePort, pictureWork)
