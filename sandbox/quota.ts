import { balanceOf } from './wallet'
import { DAY, demoAccount, perAccount, timeText, type Account } from './world'

const written = (daysFromNow: number): string => timeText(Date.now() + daysFromNow * DAY)

const WHOLE = 2_000_000
const percentOf = (tokens: number): number => (tokens / WHOLE) * 100

/** What an account has left for the AI, in tokens. */
const stateOf = perAccount(account =>
  account === demoAccount
    ? { base: 1_365_000, purchases: [purchase(300_000, 18), purchase(56_000, 5)] }
    : { base: WHOLE, purchases: [] },
)

function purchase(tokens: number, daysLeft: number) {
  const percentage = percentOf(tokens)
  return {
    id: tokens,
    tokens,
    tokenType: 2,
    tokenCreateTime: written(daysLeft - 30),
    tokenEndTime: written(daysLeft),
    purchasePercentage: percentage,
    currentSourcePercentage: percentage,
    legacy: false,
  }
}

/** The quota as the client information carries it. */
export function quotaOf(account: Account) {
  const { base, purchases } = stateOf(account)
  const extra = purchases.reduce((sum, { tokens }) => sum + tokens, 0)
  return {
    tokenSrc: WHOLE,
    tokenBase: base,
    tokenOther: extra,
    tokenALL: base + extra,
    tokenBasePercentage: percentOf(base),
    tokenOtherPercentage: percentOf(extra),
    percentageCalculable: true,
    packageInfo: { otherTokenNum: 20_000, otherTokenTimeNum: 30, baseTokenTimeNum: 7 },
    wallet: { balance: balanceOf(account) },
    memberUser: { memberName: account === demoAccount ? '高级会员' : '普通用户' },
    tokens: [{ id: 1, tokenType: 1, tokenCreateTime: written(-4), tokenEndTime: written(3), tokenTimeNum: 7 }, ...purchases],
  }
}
