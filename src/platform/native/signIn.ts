import { deviceInfo } from '../device'
import { chooseAction } from '../feedback'
import { storage } from '../storage'
import { orCancelled, shellPlugin } from './shell'
import { WECHAT_APPS } from './wechat'

/** What Apple tells of the user; some of it only the first time. */
export interface AppleInfo {
  identityToken?: string
  authorizationCode?: string
  user?: string
  email?: string
  fullName?: unknown
  state?: string
  realUserStatus?: unknown
  scope?: string
}

interface SignInPlugin {
  /** An authorisation code and nothing about the user. */
  wechat(): Promise<{ code?: string }>
  apple(): Promise<{ appleInfo?: AppleInfo }>
  /** By package name on Android, by URL scheme on iOS. */
  isInstalled(app: string): Promise<boolean>
}

const plugin = () => shellPlugin<SignInPlugin>('signIn')

/** True too where it cannot be known. */
export async function isWechatInstalled(): Promise<boolean> {
  const app = WECHAT_APPS[deviceInfo().platform]
  try {
    return !app || ((await plugin()?.isInstalled(app)) ?? true)
  } catch {
    return true
  }
}

/** Asks WeChat to vouch for the user. Rejects when WeChat fails. */
export const authorizeWechat = async (): Promise<{ code?: string } | 'cancelled'> =>
  plugin()?.wechat().catch(orCancelled) ?? (await standIn('微信登录', user => ({ code: `${user}.${Date.now()}` })))

/** Signs in with Apple. Rejects when that fails. */
export const authorizeApple = async (): Promise<AppleInfo | 'cancelled'> =>
  plugin()
    ?.apple()
    .then(({ appleInfo = {} }) => appleInfo, orCancelled) ??
  (await standIn('Apple 登录', user => ({ user, identityToken: `${user}.${Date.now()}` })))

/** In a browser the user says how the other app answers. It knows them as the same person every time. */
async function standIn<T>(title: string, succeed: (user: string) => T): Promise<T | 'cancelled'> {
  const choice = await chooseAction(['同意授权', '授权失败'], { title, cancelText: '取消' })
  if (choice === 'cancelled') return choice
  if (choice === 1) throw new Error('The stand-in failed as it was told to')
  const user = storage.get<string>('platform:outsideUser') ?? Math.random().toString(36).slice(2)
  storage.set('platform:outsideUser', user)
  return succeed(user)
}
