import { onScopeDispose, type Ref } from 'vue'
import { fetchDrawChanceRecords } from '@/api/invitations'
import { getRewardDrawConfig } from '@/api/keyDraw'
import { textOf, type Fields } from '@/core/answer'
import { isLoggedIn } from '@/core/session'
import { whenFree } from '@/platform/free'
import { onPageShow } from '@/platform/pages'
import { BusinessSocket, INVITEE_REGISTERED_EVENT } from '@/realtime/businessSocket'
import type InviteSuccessPopup from './InviteSuccessPopup.vue'

const BUSINESS_EVENT_DEDUPE_MS = 2000

/** The part of a phone number that others may see. */
export function maskInviteePhone(phone: string): string {
  if (phone.includes('*')) return phone.replace(/\*+/, '****')
  return phone.length < 7 ? phone : `${phone.slice(0, 3)}****${phone.slice(-4)}`
}

const phoneOf = ({ maskedPhone, maskedMobile, phone, mobile, inviteePhone, inviteeMobile }: Fields): string =>
  textOf(maskedPhone, maskedMobile, phone, mobile, inviteePhone, inviteeMobile)

/** Celebrates with the user when a friend has registered with their invitation. */
export function useInviteeEvents(popup: Readonly<Ref<InstanceType<typeof InviteSuccessPopup> | null>>): void {
  let last = { key: '', time: 0 }

  async function celebrate(record: Fields): Promise<void> {
    const { recordId, messageId, id, drawCount, availableDrawCount } = record
    const key = textOf(recordId, messageId, id) || `${phoneOf(record)}:${textOf(drawCount, availableDrawCount)}`
    const isRepeated = key === last.key && Date.now() - last.time < BUSINESS_EVENT_DEDUPE_MS
    if (isRepeated) return
    last = { key, time: Date.now() }
    const [newest, rewards] = await Promise.all([
      fetchDrawChanceRecords().then(
        ([friend]) => friend?.maskedPhone,
        () => '',
      ),
      getRewardDrawConfig().catch(() => undefined),
    ])
    await whenFree()
    popup.value?.open({
      maskedPhone: maskInviteePhone(newest || phoneOf(record)),
      drawCount: rewards?.inviteRegisterDrawCount,
    })
  }

  const socket = new BusinessSocket(({ type, record }) => {
    if (type === INVITEE_REGISTERED_EVENT) void celebrate(record)
  })
  onPageShow(() => isLoggedIn() && socket.connect(), { isLate: true })
  onScopeDispose(() => socket.close())
}
