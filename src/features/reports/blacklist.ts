import { reportContent } from '@/api/reports'
import { isOk } from '@/core/answer'
import { toastError } from '@/core/toasts'
import { confirm, showToast } from '@/platform/feedback'

/** Asks, and then puts whoever wrote this on the user's blacklist. */
export async function confirmBlacklist(id: string, itemtype: string, question = '确定将该用户加入黑名单？'): Promise<void> {
  const accepted = await confirm({
    title: '提示',
    text: question,
    confirmText: '拉黑',
    danger: true,
  })
  if (!accepted) return
  const answer = await reportContent({ id, itemtype, isblacklist: 1, msg1: '', msg2: '' }).catch((error: unknown) => error)
  if (isOk(answer, { zero: true, absent: true })) showToast({ text: '已加入黑名单', kind: 'success' })
  else toastError(answer, '拉黑失败，请重试')
}
