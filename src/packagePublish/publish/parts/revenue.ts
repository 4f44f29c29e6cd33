import { firstOf, type Fields } from '@/core/answer'
import type { PublishField } from './fields'
import RevenueField from './RevenueField.vue'

/** What a company takes in: the estimate of this year, or last year's figure. Both are kept, the chosen one counts. */
export interface Revenue {
  type: 0 | 1
  amounts: readonly [estimated: string, lastYear: string]
}

function read({ revenueType, revenueAmount }: Fields): Revenue {
  const amount = String(firstOf(revenueAmount) ?? 0)
  return Number(firstOf(revenueType) ?? 1) === 0 ? { type: 0, amounts: [amount, ''] } : { type: 1, amounts: ['', amount] }
}

export const revenue: PublishField<Revenue> = {
  name: 'revenue',
  label: '营收金额',
  labelAbove: true,
  initial: { type: 0, amounts: ['', ''] },
  control: RevenueField,
  read,
  suggest: data => (firstOf(data.revenueType) === undefined ? undefined : read(data)),
  write: ({ type, amounts }) => ({ revenueType: type, revenueAmount: amounts[type] }),
}
