import { beanText } from '@/core/money'
import { translateText } from '@/i18n'
import { showToast } from '@/platform/feedback'
import type { RechargeTier } from './packages'

/** Amounts are hundredths of a bean. */
export interface BeanSheetOpenOptions {
  requiredBeans?: number
  /** What the page knows; the sheet asks again unless told not to. */
  currentBalance?: number
  skipWalletRefresh?: boolean
  /** What the beans are for. */
  shortageContext?: string
  contextText?: string
  initialPanel?: 'recharge' | (string & {})
}

export interface BeanSheetState {
  requiredBeans: number
  currentBalance: number
  shortfall: number
}

/** What the user has ordered. */
export interface RechargeSelection extends RechargeTier {
  totalBeans: number
  payOrderId: string
}

/** Briefly, for the sum to pay stands behind it. */
export const tellChosenBeans = ({ totalBeans }: RechargeSelection): void =>
  showToast({ text: translateText('已选套餐：{count} 金豆', { count: beanText(totalBeans) }), duration: 1000 })
