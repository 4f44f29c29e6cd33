import { demoAccount, HOUR, perAccount, timeText, type Account } from './world'

/** A row of the ledger; `price` in hundredths of a bean, below 0 for what was spent. */
interface Movement {
  id: number
  title: string
  price: number
  createTime: string
}

/** What happened on the demo account: how many hours ago, and for how many beans. */
const HISTORY: [title: string, beans: number, hoursAgo: number][] = [
  ['AI文档生成', -12, 3],
  ['每日签到奖励', 0.5, 9],
  ['AI图片生成', -2.5, 26],
  ['企业信用报告', -68, 30],
  ['金豆充值', 648, 31],
  ['AI视频生成', -25, 52],
  ['邀请好友奖励', 20, 75],
  ['AI演示文稿生成', -18, 98],
  ['AI图片生成', -2.5, 120],
  ['每日签到奖励', 0.5, 129],
  ['购买 AI 用量', -15, 150],
  ['AI文档生成', -12, 170],
  ['金豆充值', 328, 171],
  ['企业信用报告', -68, 220],
  ['AI视频生成', -25, 264],
  ['邀请好友奖励', 20, 300],
  ['AI演示文稿生成', -18, 340],
  ['AI图片生成', -2.5, 365],
  ['每日签到奖励', 0.5, 393],
  ['AI文档生成', -12, 420],
  ['内容推流触达', -30, 450],
  ['会员赠送', 500, 500],
  ['AI图片生成', -2.5, 560],
  ['每日签到奖励', 0.5, 610],
  ['注册奖励', 55.5, 690],
  ['金豆充值', 30, 900],
]

let nextId = 9001

/** The newest movement comes first. */
export const movementsOf = perAccount((account): Movement[] =>
  account === demoAccount
    ? HISTORY.map(([title, beans, hoursAgo]) => ({
        id: nextId++,
        title,
        price: beans * 100,
        createTime: timeText(Date.now() - hoursAgo * HOUR),
      }))
    : [],
)

/** In hundredths of a bean. */
export const balanceOf = (account: Account): number => movementsOf(account).reduce((sum, { price }) => sum + price, 0)

/** Adds beans or takes them; false when there are not enough. */
export function book(account: Account, title: string, price: number): boolean {
  if (balanceOf(account) + price < 0) return false
  movementsOf(account).unshift({ id: nextId++, title, price, createTime: timeText() })
  return true
}
