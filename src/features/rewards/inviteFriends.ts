import { fetchDrawChanceSummary } from '@/api/invitations'
import { toastError } from '@/core/toasts'
import { copyText } from '@/platform/device'
import { showToast } from '@/platform/feedback'
import { openWechat } from '@/platform/native/wechat'
import { invitationText } from './invitationText'

/** Puts the user's invitation where they can paste it. Says how it went; false when there is nothing to paste. */
export async function copyInvitationText(): Promise<boolean> {
  try {
    const text = fetchDrawChanceSummary().then(({ invitationUrl }) => invitationText(invitationUrl))
    const isCopied = await copyText(text)
    if (!(await text)) throw new Error()
    showToast(isCopied ? { text: '复制成功', kind: 'success' } : '复制失败')
    return isCopied
  } catch (error) {
    toastError(error, '获取邀请链接失败')
    return false
  }
}

/** The user pastes the invitation into a chat. */
export async function inviteFriendsViaWeChat(): Promise<void> {
  if ((await copyInvitationText()) && !(await openWechat())) showToast('分享失败，请确保已安装微信')
}
