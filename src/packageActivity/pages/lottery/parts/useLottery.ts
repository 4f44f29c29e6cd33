import { computed, onScopeDispose, reactive, shallowRef } from 'vue'
import {
  DRAW_AHEAD,
  DRAWN,
  getLotteryJoinDetail,
  getLotteryJoinPageInfo,
  getMyLotteryWin,
  lotteryJoinInfoOf,
  redeemLotteryPrize,
  type LotteryJoinInfo,
  type LotteryWinInfo,
} from '@/api/lottery'
import { fieldsOf } from '@/core/answer'
import { orDone } from '@/core/orDone'
import { toastError } from '@/core/toasts'
import { useAction } from '@/core/useAction'
import { useLoad } from '@/core/useLoad'
import { showToast } from '@/platform/feedback'
import { onPageShow, usePage } from '@/platform/pages'

/** The user's part in the seed-user lottery, and after the draw what it brought. */
export function useLottery() {
  /** The newest word of each field; no answer tells them all. */
  const info = reactive<LotteryJoinInfo>({})
  const ended = shallowRef(false)
  /** Undefined until the server says whether the user has won. */
  const win = shallowRef<LotteryWinInfo>()

  async function take(answer: LotteryJoinInfo | 'ended') {
    ended.value = answer === 'ended'
    if (answer === 'ended') return
    Object.assign(info, answer)
    const { activityId, joined, status, redeemCode = '', redeemTime = '' } = info
    if (!joined && status === DRAW_AHEAD) win.value = undefined
    if (!joined || status !== DRAWN || !activityId) return
    const drawn = await getMyLotteryWin(activityId).catch(() => undefined)
    if (drawn) win.value = { ...drawn, redeemCode: drawn.redeemCode || redeemCode, redeemTime: drawn.redeemTime || redeemTime }
  }

  const pageInfo = useLoad(async () => {
    await take(await getLotteryJoinPageInfo())
    return true
  })
  /** Until then nobody knows of any tickets, nor how long there is left. */
  const isKnown = computed(() => pageInfo.data || ended.value || Object.keys(info).length > 0)

  const redeem = useAction(async () => {
    const { activityId } = info
    if (!activityId || !win.value) return
    let found: LotteryWinInfo | undefined
    const isRedeemed = async () => !!(found = await getMyLotteryWin(activityId))?.redeemed
    try {
      const { redeemCode = '', redeemTime = '' } = (await orDone(redeemLotteryPrize(activityId), isRedeemed)) ?? found ?? {}
      win.value = { ...win.value, redeemed: true, redeemCode: redeemCode || win.value.redeemCode, redeemTime }
      showToast({ text: '兑换成功', kind: 'success' })
    } catch (failure) {
      toastError(failure, '兑换失败，请稍后再试')
      // The server may have redeemed it all the same.
      void pageInfo.run()
    }
  })

  // Whoever opens the page may know the draw time already.
  const stop = usePage().channel?.on('lotteryInfo', record => Object.assign(info, lotteryJoinInfoOf(fieldsOf(record))))
  if (stop) onScopeDispose(stop)
  getLotteryJoinDetail().then(take, () => undefined)
  onPageShow(pageInfo.run)

  return { info, ended, win, isKnown, pageInfo, redeem }
}
