import { computed, getCurrentScope } from 'vue'
import { getLuckyDrawPageInfo, requestLuckyDraw, type LuckyDrawResult } from '@/api/keyDraw'
import { answerMessage } from '@/core/answer'
import { useAction } from '@/core/useAction'
import { useLoad } from '@/core/useLoad'
import { boardItemsOf, layOutBoard } from '@/features/rewards/prizeBoard'
import { translateText } from '@/i18n'
import { showToast } from '@/platform/feedback'
import { useSpin } from './useSpin'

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
    const left = campaign.data!.availableDrawCount
    campaign.data = { ...campaign.data!, availableDrawCount: availableDrawCount ?? Math.max(0, left - 1) }
    showToast(
      translateText(rewardGranted ? '恭喜获得: {prize}' : '恭喜获得: {prize}（奖励发放中）', { prize: translateText(prizeName) }),
    )
    void campaign.run()
  }

  const draw = useAction(async () => {
    if (!campaign.data?.campaignId) return showToast('当前暂无可用抽奖活动')
    if (campaign.data.availableDrawCount <= 0) return showToast('暂无抽奖机会')
    spin.start()
    const result = await requestLuckyDraw().catch((failure: unknown) => answerMessage(failure, '抽奖失败，请重试'))
    if (!page.active) return
    if (typeof result !== 'string') return announce(result)
    spin.stop()
    showToast(result)
  })

  void campaign.run()
  return { campaign, prizes, activeIndex: spin.ring, draw }
}
