import type { PaySubmission } from '@/api/payments'
import { isIosDevice } from '@/platform/device'
import { confirm } from '@/platform/feedback'
import { openWechat } from '@/platform/native/wechat'

/**
 * Goes on in WeChat, at a link of its own or at a page of one of its mini-programs. Answers what the user is to be told
 * when that did not work, if they have not been told.
 */
export async function openWechatMiniProgram(link: NonNullable<PaySubmission['miniProgram']>): Promise<string | undefined> {
  const address =
    typeof link === 'string' ? link : `weixin://dl/business/?appid=${link.appid}&path=${encodeURIComponent(link.path)}`
  if (!address.startsWith('weixin://')) return '小程序参数错误'
  if (await openWechat(address)) return undefined
  if (!isIosDevice()) return '打开微信失败，请确保已安装微信'
  await confirm({
    title: '提示',
    text: '无法打开微信，请确保已安装微信应用。如果已安装仍无法打开，请联系客服。',
    cancelText: false,
  })
  return ''
}
