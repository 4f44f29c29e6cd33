import { expect, test } from 'vitest'
import { fallbackPlace, spotlightOf } from './spotlightSteps'

const small = { width: 360, height: 640 }
const large = { width: 428, height: 926 }

test.each([
  [
    'a circle on a small phone',
    {},
    small,
    { left: 300, top: 60, width: 40, height: 40 },
    [
      [320, 110],
      [320, 235],
    ],
  ],
  [
    'a moved circle on a large one',
    { highlightOffset: { x: 20, y: 60 } },
    large,
    { left: 383, top: 115, width: 50, height: 50 },
    [
      [408, 175],
      [408, 358],
    ],
  ],
  [
    'the element with its edges',
    { highlightShape: 'rectangle' },
    small,
    { left: 292, top: 52, width: 56, height: 56 },
    [
      [320, 118],
      [320, 235],
    ],
  ],
  [
    'a strip of tabs',
    { showTabsHighlight: true },
    small,
    { left: 12, top: 8, width: 152, height: 48 },
    [
      [164, 32],
      [330, 32],
      [330, 62],
    ],
  ],
] as const)('%s stays bright, with a line towards its card', (_, step, screen, hole, line) => {
  expect(spotlightOf(step, fallbackPlace(step, screen), screen)).toMatchObject({ hole, line })
})

test('the line goes up from an element below the card, and down from a strip that reaches the edge', () => {
  const button = { left: 250, top: 520, width: 80, height: 40 }
  expect(spotlightOf({}, button, small).line).toEqual([
    [290, 510],
    [290, 405],
  ])
  const strip = { left: 0, top: 60, width: 360, height: 44 }
  expect(spotlightOf({ showTabsHighlight: true }, strip, small).line.at(-1)).toEqual([330, 138])
})
