import { reportContent } from '@/api/reports'
import { runAction } from '@/core/runAction'
import { confirm } from '@/platform/feedback'

/** Asks, and then puts whoever wrote this on the user's blacklist. */
export async function confirmBlacklist(id: string, itemtype: string, question = '确定将该用户加入黑名单？'): Promise<void> {
  const accepted = await confirm({
    title: '提示',
    text: question,
    confirmText: '拉黑',
    danger: true,
  })
  if (!accepted) return
  const block = () => reportContent({ id, itemtype, isblacklist: 1, msg1: '', msg2: '' })
  await runAction(block, { done: '已加入黑名单', failed: '拉黑失败，请重试' })
}
