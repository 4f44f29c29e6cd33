import { deviceInfo } from '../device'
import { chooseAction } from '../feedback'
import { shellPlugin } from './shell'

/** What phones know WeChat by. */
export const WECHAT_APPS: Record<string, string> = { android: 'com.tencent.mm', ios: 'weixin://' }

/** Opens WeChat, or what an address of its own names in it. False when it did not open; in a browser the user says so. */
export async function openWechat(address?: string): Promise<boolean> {
  const open = shellPlugin<(app: string) => Promise<void>>('openApp')
  if (!open) return (await chooseAction(['已打开微信', '无法打开微信'], { title: '打开微信' })) === 0
  return open(address ?? WECHAT_APPS[deviceInfo().platform] ?? WECHAT_APPS.android!).then(
    () => true,
    () => false,
  )
}
