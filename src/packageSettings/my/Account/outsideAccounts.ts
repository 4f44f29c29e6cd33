import type { OutsideProvider } from '@/api/account'
import type { AppEvents } from '@/core/events'

interface OutsideAccount {
  name: string
  /** What the app learns of the user there. */
  shared: string
  during: string
  failed: string
  changed: keyof AppEvents & `${OutsideProvider}BindingChanged`
}

/** The apps that can sign the user in, in the words of their pages. */
export const OUTSIDE_ACCOUNTS: Readonly<Record<OutsideProvider, OutsideAccount>> = {
  wechat: {
    name: '微信',
    shared: '微信昵称、头像、OpenID',
    during: '微信授权中...',
    failed: '微信授权失败，请重试',
    changed: 'wechatBindingChanged',
  },
  apple: {
    name: '苹果',
    shared: 'Apple ID 授权信息',
    during: '苹果授权中...',
    failed: '苹果授权失败，请重试',
    changed: 'appleBindingChanged',
  },
}
