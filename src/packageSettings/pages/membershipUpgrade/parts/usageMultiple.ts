import { getPayOrder } from '@/api/payments'
import { roundTo2 } from '@/features/quota/numbers'
import { fetchQuotaSummary, type QuotaSummary } from '@/features/quota/quotaSummary'

/** What earlier purchases of quota have become worth, against the larger whole that it is counted in now. */
function growthOf({ quotaNotice, percentageCalculable, extraTokenList }: QuotaSummary): number {
  const told = extraTokenList.filter(item => item.purchasePercent > 0 && item.currentSourcePercent > 0)
  const bought = told.reduce((sum, { purchasePercent }) => sum + purchasePercent, 0)
  const current = told.reduce((sum, { currentSourcePercent }) => sum + currentSourcePercent, 0)
  const hasGrown = quotaNotice.needNotice === true && percentageCalculable && roundTo2(bought) > roundTo2(current)
  return hasGrown ? bought / current : 0
}

/** How many times the standard quota a membership gives; 0 when nobody can tell. */
export async function usageMultiple(payOrderId: string): Promise<number> {
  const told = payOrderId ? await getPayOrder(payOrderId).catch(() => undefined) : undefined
  const multiple = told?.increaseMultiple || (await fetchQuotaSummary().then(growthOf, () => 0))
  return Math.max(0, roundTo2(multiple))
}
