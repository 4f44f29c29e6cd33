import { chooseAction } from '../feedback'
import { orCancelled, shellPlugin } from './shell'

/** A web page as others see it before they open it. */
export interface SharedPage {
  href: string
  title: string
  summary: string
  imageUrl: string
}

/** One chat, or all that the user's friends can see. */
export type WechatPlace = 'friend' | 'moments'

type Share = (page: SharedPage, place?: WechatPlace) => Promise<unknown>

/** Shows a page to WeChat friends. In a browser the user says what came of it. Rejects when it could not be sent. */
export async function shareToWechat(page: SharedPage, place: WechatPlace = 'friend'): Promise<'shared' | 'cancelled'> {
  const share = shellPlugin<Share>('shareToWechat')
  if (share) return share(page, place).then(() => 'shared' as const, orCancelled)
  const choice = await chooseAction([place === 'friend' ? '已发送给好友' : '已发布到朋友圈', '无法发送'], {
    title: '微信分享',
    cancelText: '取消',
  })
  if (choice === 1) throw new Error('share')
  return choice === 0 ? 'shared' : 'cancelled'
}

/** Offers a page to the phone's other apps. Rejects where the phone has no way to do so. */
export async function shareInSystem(page: SharedPage): Promise<'shared' | 'cancelled'> {
  const share = shellPlugin<Share>('shareInSystem')
  const sharing = share ? share(page) : navigator.share({ url: page.href, title: page.title, text: page.summary })
  return sharing.then(
    () => 'shared' as const,
    (error: unknown) => (error instanceof DOMException && error.name === 'AbortError' ? 'cancelled' : orCancelled(error)),
  )
}
