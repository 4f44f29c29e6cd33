import { expect, test } from 'vitest'
import { cardPlaceOf, spotOf } from './guideSteps'

const screen = { width: 375, height: 667 }
const box = (left: number, top: number, width: number, height: number) => ({ left, top, width, height })

test.each([
  ['stays on the screen', {}, box(100, 2, 80, 40), box(96, 0, 88, 48)],
  ['does not leave it on the right', { highlightSize: 68 }, box(330, 600, 45, 48), box(307, 590, 68, 68)],
  ['is no wider than the screen', {}, box(0, 600, 375, 60), box(0, 596, 375, 68)],
  ['is a square in the middle of its element', { highlightSize: 68 }, box(100, 600, 70, 50), box(101, 591, 68, 68)],
  ['needs an element', {}, undefined, undefined],
  ['of the real-name prompt needs none', { type: 'realNameAuth' }, undefined, box(20, 133, 335, 233)],
] as const)('the bright spot %s', (_, step, element, spot) => {
  expect(spotOf({ title: '', ...step }, element, screen)).toEqual(spot)
})

test.each([
  ['above', {}, box(10, 600, 60, 60), { bottom: 87, arrowLeft: 24 }],
  ['below when asked to', { placement: 'bottom', cardOffset: 40 }, box(150, 60, 80, 40), { top: 140, arrowLeft: 148 }],
  ['above when there is no room below', { placement: 'bottom' }, box(300, 580, 60, 60), { bottom: 107, arrowLeft: 267 }],
  ['below when there is no room above', {}, box(150, 60, 80, 40), { top: 120, arrowLeft: 148 }],
] as const)('the card stands %s', (_, step, spot, place) => {
  expect(cardPlaceOf({ title: '', ...step }, spot, screen)).toEqual(place)
})
