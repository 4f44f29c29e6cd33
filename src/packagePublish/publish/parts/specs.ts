import { fieldsOf, jsonOf, textOf } from '@/core/answer'
import type { PublishField } from './fields'
import SpecList from './SpecList.vue'

/** One of the forms in which a product is sold. */
export interface SupplySpecRow {
  imgPath: string
  spec: string
  /** In yuan, as typed. */
  price: string
}

const readRow = (value: unknown): SupplySpecRow => {
  const { imgPath, spec, price } = fieldsOf(value)
  return { imgPath: textOf(imgPath), spec: textOf(spec), price: textOf(price) }
}

/** The rows that say everything; others stay on the screen. */
export const completeRows = (rows: readonly SupplySpecRow[]): SupplySpecRow[] =>
  rows.map(readRow).filter(({ imgPath, spec, price }) => imgPath && spec && price)

export const specList: PublishField<readonly SupplySpecRow[]> = {
  name: 'specList',
  label: '规格型号',
  labelAbove: true,
  required: true,
  initial: [],
  control: SpecList,
  check: rows => (completeRows(rows).length ? undefined : '请至少填写完整一行规格型号'),
  read: ({ model }) => {
    const rows = jsonOf(model)
    return Array.isArray(rows) ? rows.map(readRow) : undefined
  },
  write: rows => ({ model: JSON.stringify(completeRows(rows)) }),
}
