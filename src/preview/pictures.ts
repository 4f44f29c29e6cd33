import type { Parts } from './officeFile'

/** A picture of more dots takes the memory of a phone, however small its file is. */
export const MOST_DOTS = 100_000_000

/** The browser reads the size of a picture without drawing it. */
async function dotsOf(content: Uint8Array): Promise<number> {
  const picture = new Image()
  picture.src = URL.createObjectURL(new Blob([content as Uint8Array<ArrayBuffer>]))
  await new Promise(resolve => (picture.onload = picture.onerror = resolve))
  URL.revokeObjectURL(picture.src)
  return picture.naturalWidth * picture.naturalHeight
}

/** Any part but a text may be a picture, whatever its name says. */
const mayBePicture = (content: Uint8Array) => content[0] !== 0x3c

/** Takes them out of an office file, so that no renderer meets them. Answers whether there were any. */
export async function dropHugePictures(parts: Parts): Promise<boolean> {
  let hasDropped = false
  for (const [name, content] of Object.entries(parts))
    if (mayBePicture(content) && (await dotsOf(content)) > MOST_DOTS) {
      delete parts[name]
      hasDropped = true
    }
  return hasDropped
}
