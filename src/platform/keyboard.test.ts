import { expect, test } from 'vitest'
import { keyboardFamily, readKeyboard, type KeyboardSigns } from './keyboard'

const phones = {
  iPhone: { platform: 'ios', deviceBrand: 'Apple', deviceModel: 'iPhone', osName: 'iOS' },
  Pixel: { platform: 'android', deviceBrand: 'Pixel', deviceModel: 'Pixel 9', osName: 'Android' },
  Redmi: { platform: 'android', deviceBrand: 'Redmi', deviceModel: 'Redmi K80', osName: 'Android' },
  Meizu: { platform: 'android', deviceBrand: '', deviceModel: 'MEIZU 21', osName: 'Android' },
}

const rest: KeyboardSigns = { whole: 800, window: 800, visible: 800, reported: 0 }
const shrunk = { window: 500, visible: 500 }

test.each<[string, keyof typeof phones, Partial<KeyboardSigns>, boolean, number]>([
  ['covers the window', 'iPhone', { visible: 464 }, true, 336],
  ['is known only by its report', 'Pixel', { reported: 300 }, true, 300],
  ['shrinks the window and is never reported', 'Pixel', shrunk, true, 0],
  ['shrinks the window and is reported with the bar below it', 'Pixel', { ...shrunk, reported: 348 }, true, 0],
  ['is reported before the window shrinks by itself', 'Redmi', { reported: 300 }, false, 0],
  ['is reported after the window has shrunk by itself', 'Meizu', { ...shrunk, reported: 300 }, true, 0],
  ['is only a bar of the browser', 'Pixel', { window: 744, visible: 744 }, false, 0],
])('a keyboard that %s (%s)', (_, phone, signs, isOpen, covered) => {
  const family = keyboardFamily({ ...phones[phone], system: '', osVersion: '' })
  expect(readKeyboard(family, { ...rest, ...signs })).toEqual({ isOpen, covered })
})
