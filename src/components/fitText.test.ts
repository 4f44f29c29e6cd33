import { expect, test } from 'vitest'
import { fitText } from './fitText'

const withoutBlanks = (text: string) => text.replaceAll(' ', '')
const ofThree = (text: string) => text.slice(0, 3)
const withoutCode = (text: string) => withoutBlanks(text).replace(/^\+?86(?=1)/, '')

test.each<[string, typeof withoutBlanks | undefined, most: number | undefined, string]>([
  ['一二三|四', undefined, 3, '一二|四'],
  ['一二三四|', undefined, 3, '一二三|'],
  ['😀😀|😀', undefined, 2, '😀|😀'],
  ['129|3', ofThree, undefined, '12|3'],
  ['1239|', ofThree, undefined, '123|'],
  ['13 9|0 0', withoutBlanks, undefined, '139|00'],
  ['139 0000 6699|', withoutCode, 11, '13900006699|'],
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
