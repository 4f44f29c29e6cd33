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
  /** The account may spend extra quota until its cycle ends. Whoever buys some because they lack it agrees to that. */
  spendsExtra: false,
  lacksExtra: false,
}))

const tokensOf = (purchases: readonly Purchase[]): number => purchases.reduce((sum, { tokens }) => sum + tokens, 0)

/** Turns beans, in hundredths, into extra quota; false when there are not enough. */
export function buyTokens(account: Account, price: number): boolean {
  if (!book(account, '购买 AI 用量', -price)) return false
  const state = stateOf(account)
  state.purchases.push(purchase((price / 100) * TOKENS_FOR_A_BEAN, LASTS_DAYS, state.whole))
  state.spendsExtra ||= state.lacksExtra
  return true
}

const CYCLE_ID = 1

export function allowExtra(account: Account, cycleId: unknown): boolean {
  if (Number(cycleId) !== CYCLE_ID) return false
  return (stateOf(account).spendsExtra = true)
}

/** What work of this size, beyond the standard quota, is stopped with; undefined when the account can have it done. */
export function quotaStop(account: Account, extraTokens: number) {
  const state = stateOf(account)
  const { whole, base, purchases, spendsExtra } = state
  const extra = tokensOf(purchases)
  const missing = Math.max(0, extraTokens - extra)
  state.lacksExtra = missing > 0
  if (!missing && spendsExtra) return undefined
  return {
    quotaType: 'TOKEN',
    scene: missing ? 'NO_EXTRA_QUOTA' : 'EXTRA_CONSENT_REQUIRED',
    tokenBase: base,
    tokenOther: extra,
    tokenSrc: whole,
    estimatedToken: base + extraTokens,
    requiredRechargePercentage: (missing / whole) * 100,
    baseTokenId: CYCLE_ID,
    cycleStartTime: written(-4),
  }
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
  const extra = tokensOf(purchases)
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
      { id: CYCLE_ID, tokenType: 1, tokenCreateTime: written(-4), tokenEndTime: written(3), tokenTimeNum: CYCLE_DAYS },
      ...purchases.map(({ tokens, percentage, daysLeft }, i) => ({
        id: CYCLE_ID + 1 + i,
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
