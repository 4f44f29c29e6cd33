import type { Ref } from 'vue'
import { useAction } from '@/core/useAction'
import { countTasks } from '@/features/conversation/tasks'
import type { ConversationPage } from '@/features/conversation/types'
import { useWaiting } from '@/features/conversation/useWaiting'
import { confirm } from '@/platform/feedback'
import type DetailQuotaPopup from './DetailQuotaPopup.vue'
import type { QuotaPopupOptions } from './DetailQuotaPopup.vue'
import { agreeToExtra, goOn, stoppedWorkOf, type StoppedWork } from './goOn'
import { quotaCardOf } from './quotaPushes'
import { QUOTA_WAITS, type QuotaScene } from './quotaWaits'

/** What waits for quota. `tasks`: how many stood in its conversation then. */
interface Waiting extends StoppedWork {
  tasks: number
}

/** Goes on with what the quota has stopped, once the user agrees to spend extra quota or has bought some. */
export function useQuotaResume(
  talk: ConversationPage,
  popup: Readonly<Ref<InstanceType<typeof DetailQuotaPopup> | null>>,
  scene: QuotaScene,
) {
  const { wait } = useWaiting<Waiting>(talk, QUOTA_WAITS[scene], async (what, isBought) => {
    const { conversation } = talk
    // The user may have gone on without it.
    if (what.type ? countTasks(conversation) > what.tasks : conversation.lastTurn.newestAnswer()) return true
    if (!isBought) return false
    const isWanted = await confirm({
      title: '充值成功',
      text: '用量已充值成功，是否继续生成刚才的内容？',
      confirmText: '继续生成',
      cancelText: '暂不生成',
    })
    if (isWanted && conversation === talk.conversation) await goOn(talk, scene, what)
    return isWanted !== undefined
  })

  const consent = useAction(async (push: QuotaPopupOptions) => {
    const { conversation } = talk
    if (!(await agreeToExtra(push))) return
    popup.value?.close()
    if (conversation === talk.conversation) await goOn(talk, scene, stoppedWorkOf(push))
  })

  return {
    useExtra: consent.run,
    waitForRecharge: (push: QuotaPopupOptions) => wait({ ...stoppedWorkOf(push), tasks: countTasks(talk.conversation) }),
    /** Where a warning has stopped the answer. */
    askAgain: () => void talk.askAgain(quotaCardOf(talk.conversation)),
  }
}
