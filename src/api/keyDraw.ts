import { dataOf, fieldsOf, firstOf, isOk, numberOf, rowsOf, textOf, timeOf, type Fields } from '@/core/answer'
import { resolveAssetUrl } from '@/core/assets'
import { httpGet, httpPost } from '@/core/request'

/** A prize of the running draw. */
export interface LuckyDrawSlot extends Fields {
  /** Its place in the campaign, counted from 1; 0 when the server gives none. */
  slotNo: number
  prizeName: string
}

/** What somebody drew. */
export interface LuckyDrawRecord {
  recordId: string
  avatarUrl: string
  userDisplayName: string
  prizeName: string
  /** In milliseconds; 0 when unknown. */
  drawTime: number
}

interface LuckyDrawPageInfo {
  /** Empty while no draw is running. */
  campaignId: string
  /** The draws that the user has left. */
  availableDrawCount: number
  slotList: LuckyDrawSlot[]
  recentRecordList: LuckyDrawRecord[]
}

const drawsLeft = ({ availableDrawCount, remainingDrawCount }: Fields): unknown => firstOf(availableDrawCount, remainingDrawCount)

export async function getLuckyDrawPageInfo(): Promise<LuckyDrawPageInfo> {
  const answer = await httpGet('/client/key-draw/page-info', undefined, { silent: true, accept: true })
  const data = dataOf(answer)
  return {
    campaignId: textOf(data.campaignId),
    availableDrawCount: numberOf(drawsLeft(data)),
    slotList: rowsOf(data.slotList).map(slot => ({
      ...slot,
      slotNo: numberOf(slot.slotNo),
      prizeName: textOf(slot.prizeName),
    })),
    recentRecordList: rowsOf(data.recentRecordList).map((row, i) => ({
      recordId: textOf(row.recordId, i),
      avatarUrl: resolveAssetUrl(textOf(row.avatarUrl)),
      userDisplayName: textOf(row.userDisplayName),
      prizeName: textOf(row.prizeName),
      drawTime: timeOf(row.drawTime),
    })),
  }
}

export interface LuckyDrawResult {
  /** The slot won; NaN when the server names none. */
  slotNo: number
  prizeName: string
  /** The prize has reached the user already. */
  rewardGranted: boolean
  /** The draws left; undefined when the server doesn't tell. */
  availableDrawCount?: number
}

/** Spends one draw, or tells again what came of the one of this UUID. */
export async function requestLuckyDraw(requestId: string): Promise<LuckyDrawResult> {
  const answer = await httpPost('/client/key-draw/draw', { requestId }, { silent: true, accept: true })
  const data = dataOf(answer)
  const left = drawsLeft(data)
  return {
    slotNo: numberOf(data.slotNo, NaN),
    prizeName: textOf(data.prizeName),
    rewardGranted: data.rewardGranted === true,
    availableDrawCount: left === undefined ? undefined : numberOf(left),
  }
}

/** How many draws a registration brings: to the one who registers, and to the one who invited them. */
interface RewardDrawConfig {
  registerDrawCount: number
  inviteRegisterDrawCount: number
}

const drawCount = (value: unknown): number => Math.max(0, Math.floor(numberOf(value)))

export async function getRewardDrawConfig(): Promise<RewardDrawConfig> {
  const answer = await httpGet('/client/key-draw/reward-config')
  const data = isOk(answer) ? dataOf(answer) : {}
  const { registerDrawCount, inviteRegisterDrawCount } = data.data ? fieldsOf(data.data) : data
  return { registerDrawCount: drawCount(registerDrawCount), inviteRegisterDrawCount: drawCount(inviteRegisterDrawCount) }
}
