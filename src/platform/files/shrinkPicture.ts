const LONGEST_SIDE = 2560

/** A photo at most this large; any other file, and a photo that would not get smaller, as it is. */
export async function shrinkPicture(file: File): Promise<Blob> {
  if (file.type !== 'image/jpeg') return file
  try {
    const picture = await createImageBitmap(file)
    const scale = LONGEST_SIDE / Math.max(picture.width, picture.height)
    if (scale >= 1) return file
    const canvas = new OffscreenCanvas(picture.width * scale, picture.height * scale)
    canvas.getContext('2d')!.drawImage(picture, 0, 0, canvas.width, canvas.height)
    const small = await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.85 })
    return small.size < file.size ? small : file
  } catch {
    return file
  }
}
