import { confirm, showToast } from '@/platform/feedback'
import type { ConversationPage } from './types'
import { isEmptyDraft } from './userMessage'

/** Begins a new conversation, once the user is sure. */
export async function confirmNewSession(page: ConversationPage): Promise<void> {
  const isFresh = page.conversation.messages.every(({ origin }) => origin === 'welcome') && isEmptyDraft(page.draft)
  if (isFresh) return showToast('已经在新会话中')
  const isSure = await confirm({
    title: '新建会话',
    text: '确定要开始新的会话吗？当前会话内容将被清空。',
  })
  if (!isSure) return
  page.startAnew()
  showToast({ text: '新会话已创建', kind: 'success', duration: 1500 })
}
