import { deviceInfo } from '../device'
import { chooseAction } from '../feedback'
import { shellPlugin } from './shell'

/** What a phone knows WeChat by: its package name, on iOS its URL scheme. */
export const wechatApp = (): string => (deviceInfo().platform === 'ios' ? 'weixin://' : 'com.tencent.mm')

/** False when WeChat did not open. In a browser the user says whether it did. */
export async function openWechat(): Promise<boolean> {
  const open = shellPlugin<(app: string) => Promise<void>>('openApp')
  if (!open) return (await chooseAction(['已打开微信', '无法打开微信'], { title: '打开微信' })) === 0
  return open(wechatApp()).then(
    () => true,
    () => false,
  )
}
