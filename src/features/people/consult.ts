import { ensureImLogin } from '@/im/login'
import { showOverlay, showToast } from '@/platform/feedback'
import { openChat, type ChatTarget } from './openChat'

/** Opens the chat with whoever has published something, once the chat service is ready. */
export async function consult(publisher: ChatTarget): Promise<void> {
  if (!publisher.userID) return showToast('缺少对接用户，无法发起会话')
  const uncover = showOverlay('正在连接')
  const isReady = await ensureImLogin().catch(() => false)
  uncover()
  if (isReady) openChat(publisher)
  else showToast('IM未就绪，请先登录')
}
