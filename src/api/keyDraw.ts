import { fieldsOf, isOk, listOf, numberOf, textOf, type Fields } from '@/core/answer'
import { httpGet } from '@/core/request'

/** A prize of the running draw. */
export interface LuckyDrawSlot extends Fields {
  /** Its place in the campaign, counted from 1; 0 when the server gives none. */
  slotNo: number
  prizeName: string
}

export interface LuckyDrawPageInfo {
  slotList: LuckyDrawSlot[]
}

/** The running draw, or undefined when the server has no word of it. */
export async function getLuckyDrawPageInfo(): Promise<LuckyDrawPageInfo | undefined> {
  const answer = await httpGet('/client/key-draw/page-info', {}, {}, true)
  if (!isOk(answer)) return undefined
  const { slotList } = fieldsOf(fieldsOf(answer).data)
  return {
    slotList: listOf(slotList).map(slot => ({ ...slot, slotNo: numberOf(slot.slotNo), prizeName: textOf(slot.prizeName) })),
  }
}

/** How many draws a registration brings: to the one who registers, and to the one who invited them. */
export interface RewardDrawConfig {
  registerDrawCount: number
  inviteRegisterDrawCount: number
}

const drawCount = (value: unknown): number => Math.max(0, Math.floor(numberOf(value)))

export async function getRewardDrawConfig(): Promise<RewardDrawConfig> {
  const answer = await httpGet('/client/key-draw/reward-config')
  const data = isOk(answer) ? fieldsOf(fieldsOf(answer).data) : {}
  const { registerDrawCount, inviteRegisterDrawCount } = data.data ? fieldsOf(data.data) : data
  return { registerDrawCount: drawCount(registerDrawCount), inviteRegisterDrawCount: drawCount(inviteRegisterDrawCount) }
}
