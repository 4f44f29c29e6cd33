import { computed, getCurrentScope } from 'vue'
import { getLuckyDrawPageInfo, requestLuckyDraw, type LuckyDrawResult } from '@/api/keyDraw'
import { answerMessage, isAnswered, textOf } from '@/core/answer'
import { ownKey } from '@/core/session'
import { useAction } from '@/core/useAction'
import { useLoad } from '@/core/useLoad'
import { boardItemsOf, layOutBoard } from '@/features/rewards/prizeBoard'
import { translateText } from '@/i18n'
import { showToast } from '@/platform/feedback'
import { storage } from '@/platform/storage'
import { useSpin } from './useSpin'

/** A page without https has no `randomUUID`. */
const newUuid = (): string =>
  crypto.randomUUID?.() ?? 'xxxxxxxx-xxxx-4xxx-8xxx-xxxxxxxxxxxx'.replace(/x/g, () => Math.floor(Math.random() * 16).toString(16))

/** Names the draw of whose end the user has not heard yet. */
const begunKey = () => ownKey('unansweredDrawId')
const isUntold = (): boolean => !!storage.get(begunKey())

/** An untold draw comes before a new one: the server may have spent it, and answers the same again. */
async function drawOnce(): Promise<LuckyDrawResult> {
  const key = begunKey()
  const id = textOf(storage.get(key)) || newUuid()
  storage.set(key, id)
  try {
    return await requestLuckyDraw(id)
  } catch (failure) {
    if (isAnswered(failure)) storage.remove(key)
    throw failure
  }
}

/** The running draw, and one draw at a time. */
export function useKeyDraw() {
  const page = getCurrentScope()!
  const campaign = useLoad(getLuckyDrawPageInfo)
  const prizes = computed(() => boardItemsOf(campaign.data?.slotList ?? []))
  const spin = useSpin()

  async function announce({ slotNo, prizeName, rewardGranted, availableDrawCount }: LuckyDrawResult) {
    const cell = layOutBoard(prizes.value).find(({ item }) => item?.slotNo === slotNo)
    if (cell) await spin.stopAt(cell.ring)
    // The board shows eight prizes; the others are won all the same.
    else spin.clear()
    // A user who has left the page is told when they return.
    if (!page.active) return
    storage.remove(begunKey())
    const left = campaign.data!.availableDrawCount
    campaign.data = { ...campaign.data!, availableDrawCount: availableDrawCount ?? Math.max(0, left - 1) }
    showToast(
      translateText(rewardGranted ? '恭喜获得: {prize}' : '恭喜获得: {prize}（奖励发放中）', { prize: translateText(prizeName) }),
    )
    void campaign.run()
  }

  const draw = useAction(async () => {
    if (!campaign.data?.campaignId) return showToast('当前暂无可用抽奖活动')
    if (campaign.data.availableDrawCount <= 0 && !isUntold()) return showToast('暂无抽奖机会')
    spin.start()
    const result = await drawOnce().catch((failure: unknown) =>
      isUntold() ? '没有收到抽奖结果，请重试' : answerMessage(failure, '抽奖失败，请重试'),
    )
    if (!page.active) return
    if (typeof result !== 'string') return announce(result)
    spin.stop()
    showToast(result)
    void campaign.run()
  })

  async function open() {
    await campaign.run()
    // Whoever left during a draw learns now what they have won. With a chance left it may not have been drawn, and waits for a press.
    if (isUntold() && page.active && !campaign.data?.availableDrawCount) await draw.run()
  }
  void open()
  return { campaign, prizes, activeIndex: spin.ring, draw }
}
