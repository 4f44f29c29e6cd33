import type { MembershipOpenRequest } from '@/api/payments'
import { numberOf } from '@/core/answer'
import { pageUrl, queryText, type PageQuery } from '@/platform/pages'

/** What a cashier was opened with. */
export interface CashierQuery {
  payOrderId: string
  /** In yuan. */
  amount: string
  /** Seconds left to pay. */
  timeout: number
  /** "recharge", "credit_unlock", or anything else for a membership. */
  orderType: string
  plan: string
  level: number | null
  payReturnScene: string
  /** Which form follows an entrepreneur's membership. */
  entCertify: string
  appleProductId: string
}

export const readCashierQuery = (query: PageQuery): CashierQuery => ({
  payOrderId: queryText(query.payOrderId),
  amount: queryText(query.amount) || '0.01',
  timeout: numberOf(query.timeout, 7200),
  orderType: queryText(query.orderType),
  plan: queryText(query.plan),
  level: queryText(query.level) ? Math.trunc(numberOf(query.level)) : null,
  payReturnScene: queryText(query.payReturnScene),
  entCertify: queryText(query.entCertify),
  appleProductId: queryText(query.appleProductId),
})

export const cashierSuccessUrl = ({ amount, payReturnScene }: Pick<CashierQuery, 'amount'> & Partial<CashierQuery>): string =>
  pageUrl('/pages/pay/success', { amount, scrollToBean: payReturnScene === 'creditDetail' ? 1 : undefined })

/** The order decides what is opened; the rest is what the user was shown. */
export const membershipOf = ({ payOrderId, amount, plan, level }: CashierQuery): MembershipOpenRequest => ({
  memberLevelId: level === null ? null : level + 1,
  durationType: plan,
  payAmount: amount,
  orderId: payOrderId,
  autoRenew: plan === 'monthly' ? 1 : 0,
})
