import { getMineSummary } from '@/api/mineSummary'
import { tellingFailure } from '@/core/toasts'
import { useLoad } from '@/core/useLoad'
import { copyText } from '@/platform/device'
import { showToast } from '@/platform/feedback'

/** The user's own code and link, as their `summary` tells them once it is loaded. */
export function useInvitation() {
  const summary = useLoad(tellingFailure(getMineSummary, '加载失败，请稍后再试'))
  const say = (text: string, kind: 'success' | 'error') => showToast({ text, kind })
  const copy = async (text: string | undefined, copied: string, missing: string) => {
    if (!text) return say(missing, 'error')
    if (await copyText(text)) say(copied, 'success')
    else say('复制失败，请重试', 'error')
  }
  return {
    summary,
    copyCode: () => copy(summary.data?.invitationCode, '邀请码已复制', '邀请码暂不可用'),
    copyLink: () => copy(summary.data?.invitationUrl, '邀请链接已复制', '邀请链接暂不可用'),
  }
}

export type Invitation = ReturnType<typeof useInvitation>
