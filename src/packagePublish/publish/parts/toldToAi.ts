import { numberOf, textOf } from '@/core/answer'
import type { Values } from '@/features/forms/fields'
import { realTags } from '@/features/forms/tags'
import { SUPPLY_CATEGORY_LABELS } from '@/features/items/categories'
import { completeRows, type SupplySpecRow } from './specs'

/** What the AI is told of an item. It reads Simplified Chinese, whatever the user does. */

const specsOf = (values: Values) => values.specList as readonly SupplySpecRow[]

export const headlineForTags = ({ title }: Values): string => textOf(title) && /* sent */ `标题：${textOf(title)}`
export const projectForTags = (name: unknown): string => textOf(name) && /* sent */ `项目名称：${textOf(name)}`

/** Nothing before there is a whole row to tell of. */
export function productForTags(values: Values): string {
  const rows = completeRows(specsOf(values)).map(
    ({ imgPath, spec, price }, i) => /* sent */ `规格型号${i + 1}：图片${imgPath}，规格型号${spec}，单价${price}`,
  )
  const name = projectForTags(values.name)
  return name && rows.length ? [name, ...rows].join('\n') : ''
}

export function productForIntroduction(values: Values): string {
  const specs = specsOf(values)
    .map(({ spec, price }) => ({ spec: spec.trim(), price: price.trim() }))
    .filter(({ spec }) => spec)
    .map(({ spec, price }) => (price ? /* sent */ `${spec}(单价${price})` : spec))
  const facts = /* sent */ {
    '产品(项目)名称': textOf(values.name),
    类型: SUPPLY_CATEGORY_LABELS[numberOf(values.type, -1)],
    标签: realTags(values.tags as string[]).join('、'),
    规格型号: specs.join('、'),
    价格: textOf(values.price),
    最低起订数量: textOf(values.minimumPrice),
  }
  return Object.entries(facts)
    .filter(([, value]) => value)
    .map(([name, value]) => `${name}：${value}`)
    .join('\n')
}
