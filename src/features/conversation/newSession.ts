import { confirm, showToast } from '@/platform/feedback'
import { isNew } from './livingConversations'
import { forgetUnsent } from './stored/keptTurns'
import type { ConversationPage } from './types'
import { emptyDraft, isEmptyDraft } from './userMessage'

/** Begins a new conversation, once the user is sure; false when they stay in the old one. */
export async function confirmNewSession(
  talk: ConversationPage,
  text = '确定要开始新的会话吗？当前会话内容将被清空。',
): Promise<boolean> {
  const isFresh = isNew(talk.conversation) && isEmptyDraft(talk.draft)
  if (isFresh) showToast('已经在新会话中')
  if (isFresh || !(await confirm({ title: '新建会话', text }))) return false
  forgetUnsent(talk.conversation)
  talk.startAnew()
  Object.assign(talk.draft, emptyDraft())
  showToast({ text: '新会话已创建', kind: 'success', duration: 1500 })
  return true
}
