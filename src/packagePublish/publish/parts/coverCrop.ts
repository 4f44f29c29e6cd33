/** Sizes are in pixels: of the picture or of the screen. */
export interface Size {
  width: number
  height: number
}

/** A picture under the frame through which it is cut: its size, and its top left corner seen from the frame's. */
interface Placement extends Size {
  x: number
  y: number
}

const LANDSCAPE = 16 / 9
const PORTRAIT = 9 / 16
/** Pictures this near to the wanted shape are not worth a cut. */
const TOLERANCE = 0.02
const LONG_SIDE = 1280

/** The shape, width by height, that a cover has to be cut to; undefined when it can stay as it is. */
export function coverShape({ width, height }: Size): number | undefined {
  if (!width || !height) return undefined
  const shape = width >= height ? LANDSCAPE : PORTRAIT
  return Math.abs(width / height - shape) / shape <= TOLERANCE ? undefined : shape
}

/** The largest frame of a shape that fits. */
export function frameOf(shape: number, room: Size): Size {
  const height = Math.min(room.width / shape, room.height)
  return { width: Math.round(height * shape), height: Math.round(height) }
}

const clamp = (value: number, min: number, max: number): number => Math.min(Math.max(value, min), max)

/** Keeps the frame covered. */
export const movedTo = (picture: Placement, frame: Size, x: number, y: number): Placement => ({
  ...picture,
  x: clamp(x, frame.width - picture.width, 0),
  y: clamp(y, frame.height - picture.height, 0),
})

/** The picture just large enough to fill the frame, in its middle. */
export function fitted(natural: Size, frame: Size): Placement {
  const scale = Math.max(frame.width / natural.width, frame.height / natural.height)
  const [width, height] = [Math.round(natural.width * scale), Math.round(natural.height * scale)]
  return { width, height, x: (frame.width - width) / 2, y: (frame.height - height) / 2 }
}

/** The picture at so many times the size that just fills the frame; what is in the frame's middle stays there. */
export function zoomed(picture: Placement, frame: Size, natural: Size, zoom: number): Placement {
  const base = fitted(natural, frame)
  const next = { ...picture, width: base.width * zoom, height: base.height * zoom }
  const growth = next.width / picture.width
  const [middleX, middleY] = [frame.width / 2, frame.height / 2]
  return movedTo(next, frame, middleX - (middleX - picture.x) * growth, middleY - (middleY - picture.y) * growth)
}

/** The part of the picture that the frame shows, in the picture's own pixels. */
export function cutOut(picture: Placement, frame: Size, natural: Size): Placement {
  const scale = natural.width / picture.width
  const width = clamp(frame.width * scale, 1, natural.width)
  const height = clamp(frame.height * scale, 1, natural.height)
  return {
    width,
    height,
    x: clamp(-picture.x * scale, 0, natural.width - width),
    y: clamp(-picture.y * scale, 0, natural.height - height),
  }
}

export const outputSize = (shape: number): Size =>
  shape >= 1
    ? { width: LONG_SIDE, height: Math.round(LONG_SIDE / shape) }
    : { width: Math.round(LONG_SIDE * shape), height: LONG_SIDE }
