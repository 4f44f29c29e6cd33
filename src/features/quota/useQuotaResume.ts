import type { Ref } from 'vue'
import { generateConversationFile } from '@/api/conversations'
import { ackTokenExtraConsent } from '@/api/quota'
import { textOf } from '@/core/answer'
import { toastError } from '@/core/toasts'
import { useAction } from '@/core/useAction'
import { whileSending } from '@/core/waiting'
import type { Conversation, ConversationPage } from '@/features/conversation/types'
import { useWaiting } from '@/features/conversation/useWaiting'
import { beginWork } from '@/features/generation/offers'
import { confirm, showToast } from '@/platform/feedback'
import type DetailQuotaPopup from './DetailQuotaPopup.vue'
import type { QuotaPopupOptions } from './DetailQuotaPopup.vue'
import { quotaCardOf } from './quotaPushes'
import { QUOTA_WAITS, type QuotaScene } from './quotaWaits'

/** Goes on with what the quota has stopped, once the user agrees to spend extra quota or has bought some. */
export function useQuotaResume(
  talk: ConversationPage,
  popup: Readonly<Ref<InstanceType<typeof DetailQuotaPopup> | null>>,
  scene: QuotaScene,
) {
  const askAgain = () => void talk.askAgain(quotaCardOf(talk.conversation))

  /** The server says what it was making, if it was; else the question is asked again. Neither reaches into another conversation. */
  async function goOn({ type, name }: { type: string; name: string }, conversation: Conversation) {
    if (conversation !== talk.conversation) return
    forget()
    if (!type) return askAgain()
    await beginWork(conversation, () => generateConversationFile({ memoryId: conversation.id, type, name }), {
      done: '已继续生成',
      failed: '继续生成失败，请重试',
    })
  }
  const stopped = ({ type, name }: QuotaPopupOptions) => ({ type: textOf(type), name: textOf(name) })

  const { wait, forget } = useWaiting<ReturnType<typeof stopped>>(talk, QUOTA_WAITS[scene], async (what, isBought) => {
    if (!isBought) return false
    const { conversation } = talk
    // The user may have gone on without it.
    if (!what.type && conversation.newestAnswer()) return true
    const isWanted = await confirm({
      title: '充值成功',
      text: '用量已充值成功，是否继续生成刚才的内容？',
      confirmText: '继续生成',
      cancelText: '暂不生成',
    })
    if (isWanted) await goOn(what, conversation)
    return isWanted !== undefined
  })

  const consent = useAction(async (push: QuotaPopupOptions) => {
    const { conversation } = talk
    const [baseTokenId, cycleStartTime] = [textOf(push.baseTokenId), textOf(push.cycleStartTime)]
    if (!baseTokenId || !cycleStartTime) return showToast('额度周期信息缺失，请重新发起生成')
    try {
      if (!(await whileSending(() => ackTokenExtraConsent({ baseTokenId, cycleStartTime }).then(() => true)))) return
    } catch (failure) {
      return toastError(failure, '确认使用补充用量失败')
    }
    popup.value?.close()
    await goOn(stopped(push), conversation)
  })

  return {
    useExtra: consent.run,
    waitForRecharge: (push: QuotaPopupOptions) => wait(stopped(push)),
    /** Where a warning has stopped the answer. */
    askAgain,
  }
}
