import { reactive } from 'vue'
import { getMineSummary } from '@/api/mineSummary'
import { copyText } from '@/platform/device'
import { showToast } from '@/platform/feedback'

/** The user's own code and link, empty until they are loaded. */
export function useInvitation() {
  const say = (text: string, kind: 'success' | 'error') => showToast({ text, kind })
  const copy = async (text: string, copied: string, missing: string) => {
    if (!text) return say(missing, 'error')
    if (await copyText(text)) say(copied, 'success')
    else say('复制失败，请重试', 'error')
  }
  const invitation = reactive({
    code: '',
    link: '',
    /** False when it failed, which the user is told. */
    async load(): Promise<boolean> {
      try {
        const { invitationCode, invitationUrl } = await getMineSummary()
        Object.assign(invitation, { code: invitationCode, link: invitationUrl })
        return true
      } catch {
        showToast('加载失败，请稍后再试')
        return false
      }
    },
    copyCode: () => copy(invitation.code, '邀请码已复制', '邀请码暂不可用'),
    copyLink: () => copy(invitation.link, '邀请链接已复制', '邀请链接暂不可用'),
  })
  return invitation
}

export type Invitation = ReturnType<typeof useInvitation>
