import { fieldsOf, jsonOf, listOf, textOf } from '@/core/answer'
import { translateText } from '@/i18n'

/** One form in which a product comes. */
export interface SupplySpecRow {
  imgPath: string
  spec: string
  price: string
}

export const parseSpecList = (model: unknown): SupplySpecRow[] =>
  listOf(jsonOf(model))
    .map(fieldsOf)
    .map(row => ({ imgPath: textOf(row.imgPath), spec: textOf(row.spec), price: textOf(row.price) }))

/** "¥1.5万"; a text that is no number as it is. */
export function formatSpecPrice(price: string): string {
  const yuan = Number(price)
  if (!price || Number.isNaN(yuan)) return price
  const short = (size: number) => Number((yuan / size).toFixed(4))
  if (yuan >= 1e8) return translateText('¥{count}亿', { count: short(1e8), millions: short(1e6) })
  if (yuan >= 1e4) return translateText('¥{count}万', { count: short(1e4), thousands: short(1e3) })
  return `¥${short(1)}`
}
