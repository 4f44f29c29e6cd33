import type { LuckyDrawSlot } from '@/api/keyDraw'
import type { Fields } from '@/core/answer'

export interface BoardItem extends Fields {
  /** Shown in the cell; without one `value` and `unit` are. */
  label?: string
  /** The label comes from the server and is shown as it stands. */
  rawLabel?: boolean
  value?: string | number
  unit?: string
  slotIndex?: number
}

/** One of the eight cells around the centre; without an item it shows a gift. */
interface BoardCell {
  /** Its place clockwise from the top-left corner, the way a draw runs. */
  ring: number
  item?: BoardItem
}

/** The ring places of the cells, row by row. */
const RING_PLACES = [0, 1, 2, 7, 3, 6, 5, 4]
/** The cells, counted row by row, that turn into gifts while prizes are missing. */
const GIFT_ORDER = [1, 5, 3, 7, 0, 4, 2, 6]

/** The cells row by row, without the centre. */
export function layOutBoard(items: readonly BoardItem[]): BoardCell[] {
  const shown = items.slice(0, RING_PLACES.length)
  const gifts = GIFT_ORDER.slice(0, RING_PLACES.length - shown.length)
  const next = shown.values()
  return RING_PLACES.map((ring, cell) => (gifts.includes(cell) ? { ring } : { ring, item: next.next().value }))
}

/** The prizes of a campaign as the board shows them: the first eight. */
export const boardItemsOf = (slots: readonly LuckyDrawSlot[]): BoardItem[] =>
  [...slots]
    .sort((a, b) => a.slotNo - b.slotNo)
    .slice(0, RING_PLACES.length)
    .map(slot => ({ ...slot, label: slot.prizeName, rawLabel: true, slotIndex: Math.max(0, slot.slotNo - 1) }))
