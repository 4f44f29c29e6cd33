import { deviceInfo } from '../device'
import { shellService } from './shell'
import { playService } from './standIn'

/** The package name (Android) and the URL scheme (iOS) that open WeChat. */
export const WECHAT_APPS: Record<string, string> = { android: 'com.tencent.mm', ios: 'weixin://' }

/** Opens WeChat, or what an address of its own names in it. False when it did not open. */
export async function openWechat(address = WECHAT_APPS[deviceInfo().platform] ?? WECHAT_APPS.android!): Promise<boolean> {
  try {
    await shellService('openOutside', async () => void (await playService('打开微信', ['已打开微信', '无法打开微信'])))(address)
    return true
  } catch {
    return false
  }
}
