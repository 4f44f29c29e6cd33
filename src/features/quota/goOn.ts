import type { Ref } from 'vue'
import { generateConversationFile } from '@/api/conversations'
import { ackTokenExtraConsent } from '@/api/quota'
import { fieldsOf, numberOf, textOf, type Fields } from '@/core/answer'
import { toastError } from '@/core/toasts'
import { whileLoading, whileSending } from '@/core/waiting'
import type { ConversationPage, Part } from '@/features/conversation/types'
import { beginWork, findBegun } from '@/features/generation/offers'
import { showToast } from '@/platform/feedback'
import type DetailQuotaPopup from './DetailQuotaPopup.vue'
import type { QuotaPopupOptions } from './DetailQuotaPopup.vue'
import { askAboutQuota, quotaCardOf } from './quotaPushes'
import { fetchQuotaSummary } from './quotaSummary'
import { forgetQuotaWait, type QuotaScene } from './quotaWaits'

/** What the quota has stopped, as the server calls it; empty where that was the answer to a question. */
export interface StoppedWork {
  type: string
  name: string
}
export const stoppedWorkOf = (push: unknown): StoppedWork => {
  const { type, name } = fieldsOf(push)
  return { type: textOf(type), name: textOf(name) }
}

/** Goes on with what the quota has stopped: the server is told what it was making, or the question is asked again. */
export async function goOn(talk: ConversationPage, scene: QuotaScene, { type, name }: StoppedWork): Promise<void> {
  const { conversation } = talk
  forgetQuotaWait(scene)
  if (!type) return void talk.askAgain(quotaCardOf(conversation))
  await beginWork(conversation, () => generateConversationFile({ memoryId: conversation.id, type, name }), {
    done: '已继续生成',
    failed: '继续生成失败，请重试',
  })
}

/** Whether there is more quota by now than the push that has stopped the work told of. */
export async function hasMoreThan({ tokenBase, tokenOther }: Fields): Promise<boolean> {
  const left = await fetchQuotaSummary()
  return left.tokenBase + left.tokenOther > numberOf(tokenBase) + numberOf(tokenOther)
}

/** The user agrees to spend extra quota. False when the server has not heard of it, which the user is told. */
export async function agreeToExtra(push: QuotaPopupOptions): Promise<boolean> {
  const [baseTokenId, cycleStartTime] = [textOf(push.baseTokenId), textOf(push.cycleStartTime)]
  if (!baseTokenId || !cycleStartTime) showToast('额度周期信息缺失，请重新发起生成')
  else
    try {
      return !!(await whileSending(() => ackTokenExtraConsent({ baseTokenId, cycleStartTime }).then(() => true)))
    } catch (failure) {
      toastError(failure, '确认使用补充用量失败')
    }
  return false
}

/**
 * What the user wants when they press “继续”. The push that has stopped the work may be old: the work may have begun without this phone
 * hearing of it, and there may be more quota. If there is not, they choose how to get some.
 */
export async function resume(
  talk: ConversationPage,
  { scene, popup }: { scene: QuotaScene; popup: Ref<InstanceType<typeof DetailQuotaPopup> | null> },
  { stoppedBy, isUnsure }: Part<'quota'>,
): Promise<void> {
  const { conversation } = talk
  const stopped = fieldsOf(stoppedBy!.data)
  const work = stoppedWorkOf(stopped)
  const look = async () => {
    if (work.type && (await findBegun(conversation))) return 'begun'
    // What is missing may have gone into the same work.
    return isUnsure || (await hasMoreThan(stopped)) ? 'enough' : 'short'
  }
  try {
    const state = await whileLoading(look)
    if (conversation !== talk.conversation) return
    if (state === 'enough') await goOn(talk, scene, work)
    if (state === 'short') askAboutQuota(popup.value!, stoppedBy!)
  } catch (failure) {
    toastError(failure, '加载失败')
  }
}
