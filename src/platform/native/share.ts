import { orCancelled, shellPlugin, shellService, type SharedPage, type WechatPlace } from './shell'
import { playService } from './standIn'

/** Shows a page to WeChat friends. Rejects when it could not be sent. */
export async function shareToWechat(page: SharedPage, place: WechatPlace = 'friend'): Promise<'shared' | 'cancelled'> {
  const share = shellService('shareToWechat', () =>
    playService('微信分享', [place === 'friend' ? '已发送给好友' : '已发布到朋友圈', '无法发送']),
  )
  return share(page, place).then(() => 'shared' as const, orCancelled)
}

/** Offers a page to the phone's other apps. Rejects where the phone has no way to do so. */
export async function shareInSystem(page: SharedPage): Promise<'shared' | 'cancelled'> {
  const share =
    shellPlugin('shareInSystem') ?? (({ href: url, title, summary: text }: SharedPage) => navigator.share({ url, title, text }))
  return share(page).then(() => 'shared' as const, orCancelled)
}
