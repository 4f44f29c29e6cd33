import type { PaySubmission } from '@/api/payments'
import { translateText } from '@/i18n'
import { isIosDevice } from '@/platform/device'
import { confirm, showToast } from '@/platform/feedback'
import { openWechat } from '@/platform/native/wechat'

const fail = (text: string): void => showToast(translateText(text))

/** Goes on in WeChat, at a link of its own or at a page of one of its mini-programs. */
export async function openWechatMiniProgram(link: PaySubmission['miniProgram']): Promise<void> {
  if (!link) return fail('小程序链接无效')
  const address =
    typeof link === 'string' ? link : `weixin://dl/business/?appid=${link.appid}&path=${encodeURIComponent(link.path)}`
  if (!address.startsWith('weixin://')) return fail('小程序参数错误')
  if (await openWechat(address)) return
  if (!isIosDevice()) return fail('打开微信失败，请确保已安装微信')
  await confirm({
    title: translateText('提示'),
    text: translateText('无法打开微信，请确保已安装微信应用。如果已安装仍无法打开，请联系客服。'),
    cancelText: false,
  })
}
