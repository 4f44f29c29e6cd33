import {
  answerMessage,
  dataOf,
  fieldsOf,
  firstOf,
  isOk,
  numberOf,
  numericId,
  rowsOf,
  textOf,
  timeOf,
  type Fields,
} from '@/core/answer'
import { localTime } from '@/core/dates'
import { httpGet, httpPost } from '@/core/request'

export const DRAW_AHEAD = 1
export const DRAWN = 2

interface LotteryTicket {
  id: string
  time: string
}

const ticketsOf = (rows: unknown): LotteryTicket[] =>
  rowsOf(rows).map((row, i) => ({
    id: textOf(row.ticket_no, row.ticketNo) || `#${i + 1}`,
    time: localTime(row.create_time, row.createTime),
  }))

const JOIN_FIELDS = {
  activityId: textOf,
  /** `DRAW_AHEAD` or `DRAWN`. */
  status: numberOf,
  joined: (value: unknown) => value === true || Number(value) === 1,
  drawTime: timeOf,
  myTicketCount: numberOf,
  myInviteCount: numberOf,
  ticketTop10: ticketsOf,
  redeemCode: textOf,
  redeemTime: localTime,
  /** What the prize is good for, a line each. */
  ruleText: (value: unknown) =>
    textOf(value)
      .split(/[\n;；]+/)
      .map(line => line.trim())
      .filter(Boolean),
  signupEndTime: localTime,
  signupUserCount: numberOf,
}

/** The seed-user lottery and the user's part in it. Each answer tells some of the fields. */
export type LotteryJoinInfo = { [Field in keyof typeof JOIN_FIELDS]?: ReturnType<(typeof JOIN_FIELDS)[Field]> }

/** The record stands in `data` or is the answer itself. */
const recordOf = (answer: unknown): Fields => fieldsOf(fieldsOf(answer).data ?? answer)

export function lotteryJoinInfoOf(given: Fields): LotteryJoinInfo {
  const record: Fields = { ...given, joined: given.isJoined ?? given.joined }
  const told = Object.entries(JOIN_FIELDS).filter(([field]) => firstOf(record[field]) !== undefined)
  return Object.fromEntries(told.map(([field, read]) => [field, read(record[field])]))
}

/** An activity that is over is refused with this code; the same HTTP status only tells of a broken server. */
function orEnded(failure: unknown): 'ended' {
  if (Number(fieldsOf(failure).code) === 500) return 'ended'
  throw failure
}

const askToJoin = (path: string, silent: boolean): Promise<LotteryJoinInfo | 'ended'> =>
  httpGet(path, undefined, { silent }).then(answer => lotteryJoinInfoOf(recordOf(answer)), orEnded)

export const getLotteryJoinPageInfo = () => askToJoin('/client/lottery/joinPageInfo', true)
export const getLotteryJoinDetail = () => askToJoin('/client/lottery/joinDetail', false)

/** Signing up twice does no harm. */
export const joinLottery = (): Promise<unknown> => httpPost('/client/lottery/join', {}, { silent: true })

/** What the user drew. */
export interface LotteryWinInfo {
  isWin: boolean
  redeemed: boolean
  redeemCode: string
  redeemTime: string
}

/** Undefined while the server has no result for the user. */
export async function getMyLotteryWin(activityId: string): Promise<LotteryWinInfo | undefined> {
  const data = recordOf(await httpGet('/client/lottery/myWin', { activityId: numericId(activityId) }, { silent: true }))
  if (firstOf(data.isWin) === undefined) return undefined
  return {
    isWin: Number(data.isWin) === 1,
    redeemed: Number(data.status) === 1,
    redeemCode: textOf(data.redeemCode, data.redemptionCode, data.code),
    redeemTime: localTime(data.redeemTime),
  }
}

/** Rejects with the server's word when the prize was not handed out, also when the answer as such succeeded. */
export async function redeemLotteryPrize(activityId: string): Promise<Pick<LotteryWinInfo, 'redeemCode' | 'redeemTime'>> {
  const answer = await httpPost('/client/lottery/redeem', { activityId: numericId(activityId) }, { silent: true })
  const { status, redeemCode, redeemTime } = dataOf(answer)
  if (isOk(answer) && Number(status) === 1) return { redeemCode: textOf(redeemCode), redeemTime: localTime(redeemTime) }
  const message = answerMessage(answer)
  // "操作成功" stands in every answer, refusals included.
  throw { msg: message === '操作成功' ? '' : message }
}
