import { numberOf } from '@/core/answer'
import { pageUrl, queryText, type PageQuery } from '@/platform/pages'

/** What a cashier needs to know of an order. The page that has placed it says so in the address, and so may a link from outside. */
export interface CashierQuery {
  /** "recharge", "credit_unlock", or anything else for a membership. */
  orderType: string
  plan: string
  level: number | null
  /** In yuan. */
  amount: string
  /** Seconds left to pay. */
  timeout: number
  payOrderId: string
  payReturnScene: string
  /** Which form follows an entrepreneur's membership: "simple" or "full". */
  entCertify: string
  appleProductId: string
}

export const cashierUrl = (query: Partial<CashierQuery>): string => pageUrl('/pages/pay/index', query)

export const readCashierQuery = (query: PageQuery): CashierQuery => ({
  orderType: queryText(query.orderType),
  plan: queryText(query.plan),
  level: queryText(query.level) ? Math.trunc(numberOf(query.level)) : null,
  amount: numberOf(query.amount) > 0 ? queryText(query.amount) : '0.01',
  timeout: numberOf(query.timeout, 7200),
  payOrderId: queryText(query.payOrderId),
  payReturnScene: queryText(query.payReturnScene),
  entCertify: queryText(query.entCertify),
  appleProductId: queryText(query.appleProductId),
})
