import { expect, test } from 'vitest'
import { coverShape, cutOut, fitted, frameOf, movedTo, outputSize, zoomed } from './coverCrop'

test.each([
  ['nearly 16:9', 1750, 1000, undefined],
  ['too narrow for it', 1740, 1000, 16 / 9],
  ['a square', 800, 800, 16 / 9],
  ['9:16', 1080, 1920, undefined],
  ['a portrait', 3024, 4032, 9 / 16],
  ['of unknown size', 0, 0, undefined],
])('a picture %s (%i × %i) is cut to %s', (_, width, height, shape) => expect(coverShape({ width, height })).toBe(shape))

test.each([
  [16 / 9, { width: 390, height: 219 }, { width: 1280, height: 720 }],
  [9 / 16, { width: 385, height: 684 }, { width: 720, height: 1280 }],
])('the frame fills the screen and keeps its shape', (shape, frame, output) => {
  expect(frameOf(shape, { width: 390, height: 684 })).toEqual(frame)
  expect(outputSize(shape)).toEqual(output)
})

test('the frame stays covered however the picture is moved, and its middle stays when it grows', () => {
  const natural = { width: 3600, height: 2700 }
  const frame = { width: 400, height: 225 }
  const whole = fitted(natural, frame)
  expect(whole).toEqual({ width: 400, height: 300, x: 0, y: -37.5 })
  expect(cutOut(whole, frame, natural)).toEqual({ width: 3600, height: 2025, x: 0, y: 337.5 })

  const large = zoomed(whole, frame, natural, 3)
  expect(cutOut(large, frame, natural)).toEqual({ width: 1200, height: 675, x: 1200, y: 1012.5 })
  expect(movedTo(large, frame, 50, -9999)).toMatchObject({ x: 0, y: 225 - 900 })
  expect(zoomed(movedTo(large, frame, 0, 0), frame, natural, 1)).toMatchObject({ x: 0, y: 0 })
})
