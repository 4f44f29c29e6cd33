import { fieldsOf, jsonOf, listOf, numberOf, textOf } from '@/core/answer'
import { translateText } from '@/i18n'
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

/** The rows in which nothing is missing. */
export const completeRows = (rows: readonly SupplySpecRow[]): SupplySpecRow[] =>
  rows.map(readRow).filter(({ imgPath, spec, price }) => imgPath && spec && price)

/** Nothing that somebody has begun to fill in is left out. */
function findGap(rows: readonly SupplySpecRow[]): string | undefined {
  for (const [i, value] of rows.entries()) {
    const { imgPath, spec, price } = readRow(value)
    if (!imgPath && !spec && !price) continue
    const row = { row: i + 1 }
    if (!imgPath) return translateText('请给第 {row} 个规格添加图片', row)
    if (!spec) return translateText('请填写第 {row} 个规格', row)
    if (!price) return translateText('请填写第 {row} 个规格的单价', row)
  }
  return undefined
}

export const specList: PublishField<readonly SupplySpecRow[]> = {
  name: 'specList',
  label: '规格型号',
  labelAbove: true,
  required: true,
  initial: [],
  control: SpecList,
  check: rows => findGap(rows) ?? (completeRows(rows).length ? undefined : '请至少填写完整一行规格型号'),
  read({ model, price }) {
    const rows = listOf(jsonOf(model))
    // The AI and older items know one price; the user says of what.
    return rows.length || !numberOf(price) ? rows.map(readRow) : [readRow({ price })]
  },
  write: rows => ({ model: JSON.stringify(completeRows(rows)) }),
}
