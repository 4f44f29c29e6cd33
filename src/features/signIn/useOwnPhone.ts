import { ref, type Ref } from 'vue'
import { getMyUsername } from '@/api/account'
import { showToast } from '@/platform/feedback'
import { onPageShow } from '@/platform/pages'
import { isPhone } from './phone'
import type { SmsCode } from './useSmsCode'

/** Puts the signed-in user's own phone into the field; answers what stands there while it is missing. */
export function useOwnPhone(sms: SmsCode): Readonly<Ref<string>> {
  const hint = ref('手机号获取中...')
  onPageShow(async () => {
    try {
      sms.phone = await getMyUsername()
      if (!isPhone(sms.phone)) showToast('未获取到当前手机号')
    } catch {
      showToast('获取当前手机号失败')
    }
    hint.value = '未获取到手机号'
  })
  return hint
}
