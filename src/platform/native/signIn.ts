import { deviceInfo } from '../device'
import { storage } from '../storage'
import { orCancelled, shellService, type AppleInfo, type SignInService } from './shell'
import { playService } from './standIn'
import { WECHAT_APPS } from './wechat'

/** The other app knows whoever uses this browser as the same person every time. */
async function play(title: string): Promise<string> {
  await playService(title, ['同意授权', '授权失败'])
  const user = storage.get<string>('platform:outsideUser') ?? Math.random().toString(36).slice(2)
  storage.set('platform:outsideUser', user)
  return user
}

const browserSignIn: SignInService = {
  async wechat() {
    const user = await play('微信登录')
    return { code: `${user}.${Date.now()}` }
  },
  async apple() {
    const user = await play('Apple 登录')
    return { appleInfo: { user, identityToken: `${user}.${Date.now()}` } }
  },
  isInstalled: async () => true,
}

/** True too where it cannot be known. */
export async function isWechatInstalled(): Promise<boolean> {
  const app = WECHAT_APPS[deviceInfo().platform]
  try {
    return !app || (await shellService('signIn', browserSignIn).isInstalled(app))
  } catch {
    return true
  }
}

/** Asks WeChat to vouch for the user. Rejects when WeChat fails. */
export const authorizeWechat = async (): Promise<{ code?: string } | 'cancelled'> =>
  shellService('signIn', browserSignIn).wechat().catch(orCancelled)

/** Signs in with Apple. Rejects when that fails. */
export const authorizeApple = async (): Promise<AppleInfo | 'cancelled'> =>
  shellService('signIn', browserSignIn)
    .apple()
    .then(({ appleInfo = {} }) => appleInfo, orCancelled)
