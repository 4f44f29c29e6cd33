import { whileLoading } from '@/core/waiting'
import { ensureImLogin } from '@/im/login'
import { imService } from '@/im/service'
import { showToast } from '@/platform/feedback'
import { openChat, type ChatTarget } from './openChat'

/** Opens the chat with whoever has published something, once the chat service is ready. */
export async function consult(publisher: ChatTarget): Promise<void> {
  if (!publisher.userID) return showToast('缺少对接用户，无法发起会话')
  const isReady = await whileLoading(() => ensureImLogin().catch(() => false), '正在连接')
  // Whoever is signed in elsewhere is asked in the chat where they want to go on.
  if (isReady || imService.checkKickedOut()) openChat(publisher)
  else if (isReady === false) showToast('IM未就绪，请先登录')
}
