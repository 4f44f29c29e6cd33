import { confirm, showToast } from '@/platform/feedback'
import { openAppSettings } from '@/platform/native/appSettings'

/**
 * Says which permission the user once refused and leads to the phone's settings, the only place where it can still be
 * given. `byHand` tells the way when the app cannot open them.
 */
export async function offerAppSettings({ title, text, byHand }: { title: string; text: string; byHand: string }): Promise<void> {
  const goes = await confirm({ title, text, confirmText: '去设置', cancelText: '取消' })
  if (goes && !(await openAppSettings())) showToast(byHand)
}
