import { identitiesOf } from './api/identity'
import { balanceOf, book } from './wallet'
import { DAY, demoAccount, perAccount, timeText, type Account } from './world'

const written = (daysFromNow: number): string => timeText(Date.now() + daysFromNow * DAY)

const WHOLE = 2_000_000
const TOKENS_FOR_A_BEAN = 20_000
const LASTS_DAYS = 30
const CYCLE_DAYS = 7

interface Purchase {
  tokens: number
  /** Its part of a whole standard quota at that time, in percent. */
  percentage: number
  daysLeft: number
}

const purchase = (tokens: number, daysLeft: number, whole = WHOLE): Purchase => ({
  tokens,
  percentage: (tokens / whole) * 100,
  daysLeft,
})

/** What an account has left for the AI, in tokens. */
const stateOf = perAccount(account => ({
  whole: WHOLE,
  base: account === demoAccount ? 1_365_000 : WHOLE,
  purchases: account === demoAccount ? [purchase(300_000, 18), purchase(56_000, 5)] : [],
}))

/** Turns beans, in hundredths, into extra quota; false when there are not enough. */
export function buyTokens(account: Account, price: number): boolean {
  if (!book(account, '购买 AI 用量', -price)) return false
  const { purchases, whole } = stateOf(account)
  purchases.push(purchase((price / 100) * TOKENS_FOR_A_BEAN, LASTS_DAYS, whole))
  return true
}

/** A membership brings more quota in each cycle. */
export function raiseQuota(account: Account, multiple: number): void {
  const state = stateOf(account)
  state.whole *= multiple
  state.base *= multiple
}

/** The quota as the client information carries it. */
export function quotaOf(account: Account) {
  const { whole, base, purchases } = stateOf(account)
  const percentOf = (tokens: number) => (tokens / whole) * 100
  const extra = purchases.reduce((sum, { tokens }) => sum + tokens, 0)
  return {
    tokenSrc: whole,
    tokenBase: base,
    tokenOther: extra,
    tokenALL: base + extra,
    tokenBasePercentage: percentOf(base),
    tokenOtherPercentage: percentOf(extra),
    percentageCalculable: true,
    packageInfo: { otherTokenNum: TOKENS_FOR_A_BEAN, otherTokenTimeNum: LASTS_DAYS, baseTokenTimeNum: CYCLE_DAYS },
    wallet: { balance: balanceOf(account) },
    memberUser: { memberName: identitiesOf(account)[0]?.memberName ?? '普通用户' },
    tokens: [
      { id: 1, tokenType: 1, tokenCreateTime: written(-4), tokenEndTime: written(3), tokenTimeNum: CYCLE_DAYS },
      ...purchases.map(({ tokens, percentage, daysLeft }, i) => ({
        id: i + 2,
        tokenType: 2,
        tokenCreateTime: written(daysLeft - LASTS_DAYS),
        tokenEndTime: written(daysLeft),
        purchasePercentage: percentage,
        currentSourcePercentage: percentOf(tokens),
        legacy: false,
      })),
    ],
  }
}
