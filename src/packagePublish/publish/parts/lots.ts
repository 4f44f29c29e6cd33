import { isRecord, jsonOf, textOf } from '@/core/answer'
import type { PublishField } from './fields'
import LotList from './LotList.vue'

export interface Lot {
  name: string
}

/** The parts into which a tender is divided. */
export const lots: PublishField<readonly Lot[]> = {
  name: 'lot',
  label: '标段',
  labelAbove: true,
  initial: [{ name: '' }],
  control: LotList,
  read: ({ lot }) => {
    const list = jsonOf(lot)
    return Array.isArray(list) ? list.filter(isRecord).map(({ name }) => ({ name: textOf(name) })) : undefined
  },
  write: list => ({ lot: JSON.stringify(list) }),
}
