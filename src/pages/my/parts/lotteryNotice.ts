import { getMineIdentityItems } from '@/api/identity'
import { session } from '@/core/session'
import { confirm } from '@/platform/feedback'
import { storage } from '@/platform/storage'

/** Whoever comes back from the lottery without any role of their own learns once where its prizes are. */
export async function showLotteryNotice(): Promise<void> {
  if (!storage.get('fromLotteryPage')) return
  storage.remove('fromLotteryPage')
  const items = await getMineIdentityItems().catch(() => [])
  const key = `hasShownLotteryReturnModal_${session.clientId}`
  if (items.length || storage.get(key)) return
  storage.set(key, true)
  await confirm({
    text: '此活动可以在我的邀新奖励进行查看',
    confirmText: '我已了解',
    cancelText: false,
  })
}
