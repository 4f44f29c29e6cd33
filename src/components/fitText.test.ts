import { expect, test } from 'vitest'
import { fitText } from './fitText'

const withoutBlanks = (text: string) => text.replaceAll(' ', '')
const withoutCode = (text: string) => withoutBlanks(text).replace(/^\+?86(?=1)/, '')

test.each<[string, typeof withoutBlanks | undefined, most: number | undefined, string]>([
  ['一二三|四', undefined, 3, '一二|四'],
  ['一二三四|', undefined, 3, '一二三|'],
  ['😀😀|😀', undefined, 2, '😀|😀'],
  ['13 9|0 0', withoutBlanks, undefined, '139|00'],
  ['139 0000 6699|', withoutCode, 11, '13900006699|'],
  ['139 00005|6699', withoutCode, 11, '1390000|6699'],
  ['+86|13900006699', withoutCode, 11, '13900006699|'],
])('of %s, where | is the cursor, what fits stays', (typed, clean, most, expected) => {
  const input = document.createElement('input')
  input.value = typed.replace('|', '')
  input.setSelectionRange(typed.indexOf('|'), typed.indexOf('|'))
  input.addEventListener('input', event => fitText(event, clean, most))
  input.dispatchEvent(new InputEvent('input', { isComposing: true }))
  expect(input.value).toBe(typed.replace('|', ''))
  input.dispatchEvent(new InputEvent('input'))
  const place = input.selectionEnd!
  expect(`${input.value.slice(0, place)}|${input.value.slice(place)}`).toBe(expected)
})
