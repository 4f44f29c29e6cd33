import type { Ref } from 'vue'
import { generateConversationFile } from '@/api/conversations'
import { fieldsOf, numberOf, textOf } from '@/core/answer'
import { toastError } from '@/core/toasts'
import { whileLoading } from '@/core/waiting'
import type { ConversationPage, Part } from '@/features/conversation/types'
import { beginWork, findBegun } from '@/features/generation/offers'
import type DetailQuotaPopup from './DetailQuotaPopup.vue'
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
  const hasMore = async () => {
    const { tokenBase, tokenOther } = await fetchQuotaSummary()
    return tokenBase + tokenOther > numberOf(stopped.tokenBase) + numberOf(stopped.tokenOther)
  }
  const look = async () => {
    if (work.type && (await findBegun(conversation))) return 'begun'
    // What is missing may have gone into the same work.
    return isUnsure || (await hasMore()) ? 'enough' : 'short'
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
