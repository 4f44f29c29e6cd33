import type { Parts } from './officeFile'

/** What a phone can draw at once, however small the file is. */
const MOST_DOTS = 100_000_000
/** Photographs and screens take a byte for as many dots at most; a page of one colour hides thousands in it. */
const DOTS_OF_BYTE = 16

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

/** Takes those out of an office file that would be too much with the ones before them, so that no renderer meets them. Answers whether there were any. */
export async function dropHugePictures(parts: Parts): Promise<boolean> {
  const pictures = Object.entries(parts).filter(([, content]) => mayBePicture(content))
  const sizes = await Promise.all(pictures.map(async ([name, content]) => [name, content.length, await dotsOf(content)] as const))
  let room = MOST_DOTS
  for (const [name, bytes, dots] of sizes) {
    const cost = Math.max(0, dots - bytes * DOTS_OF_BYTE)
    if (cost > room) delete parts[name]
    else room -= cost
  }
  return pictures.some(([name]) => !parts[name])
}
