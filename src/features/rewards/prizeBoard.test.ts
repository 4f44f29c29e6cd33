import { expect, test } from 'vitest'
import { boardItemsOf, layOutBoard } from './prizeBoard'

const slots = (...numbers: number[]) => numbers.map(slotNo => ({ slotNo, prizeName: slotNo ? `奖品${slotNo}` : '' }))

/** Ring place of each prize, in the order of the prizes. */
const ringPlaces = (count: number) =>
  layOutBoard(boardItemsOf(slots(...Array.from({ length: count }, (_, i) => i + 1))))
    .filter(cell => cell.item)
    .map(cell => [cell.item!.label, cell.ring])

test.each([
  [0, []],
  [3, [2, 3, 5]],
  [5, [0, 2, 3, 5, 4]],
  [8, [0, 1, 2, 7, 3, 6, 5, 4]],
])('%i prizes stand between the gifts, row by row', (count, rings) => {
  expect(ringPlaces(count)).toEqual(rings.map((ring, i) => [`奖品${i + 1}`, ring]))
})

test('the eight lowest slots are shown, in their order', () => {
  const items = boardItemsOf(slots(9, 3, 1, 2, 8, 7, 6, 5, 4, 0))
  expect(items.map(item => item.slotNo)).toEqual([0, 1, 2, 3, 4, 5, 6, 7])
  expect(items.map(item => item.slotIndex)).toEqual([0, 0, 1, 2, 3, 4, 5, 6])
})
