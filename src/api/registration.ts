import { dataOf, fieldsOf, firstOf, isOk, rowsOf, textOf, type Fields } from '@/core/answer'
import { resolveAssetUrl } from '@/core/assets'
import { httpGet } from '@/core/request'

export interface WelcomeBanner {
  title: string
  memo: string
  picUrl: string
}

/** The slides that greet a new installation; only those with a picture. */
export async function getWelcomeBanners(): Promise<WelcomeBanner[]> {
  const answer = fieldsOf(await httpGet('/client/login/banner/list', { position: 1 }))
  return rowsOf(firstOf(answer.bannerList, fieldsOf(answer.data).bannerList, answer.data))
    .map(({ title, memo, picUrl }) => ({
      title: textOf(title),
      memo: textOf(memo),
      picUrl: resolveAssetUrl(textOf(picUrl)),
    }))
    .filter(banner => banner.picUrl)
}

/** What a promotion link shows before its form: a picture that fills the screen, and one over it that leads on. */
export interface Poster {
  background: string
  overlay: string
}

export async function getChannelLandingInfo(channelH5Code: string): Promise<Poster | undefined> {
  const answer = await httpGet('/client/login/getbycode', { channelH5Code }, { silent: true })
  const { img01, img02 } = fieldsOf(fieldsOf(answer).channelH5)
  return isOk(answer) ? { background: resolveAssetUrl(textOf(img01)), overlay: resolveAssetUrl(textOf(img02)) } : undefined
}

interface InviteLinkInfo {
  inviterDisplayName: string
  inviterAvatarUrl: string
  poster: Poster
}

const BACKGROUND_FIELDS = ['backgroundImageUrl', 'backgroundUrl', 'bgImageUrl', 'coverImageUrl', 'posterUrl', 'mainImageUrl']
const OVERLAY_FIELDS = ['overlayImageUrl', 'smallImageUrl', 'subImageUrl', 'bottomImageUrl', 'logoImageUrl']

/** Who invites with this code, and the poster of their link. */
export async function getInviteLinkInfo(invitationCode: string): Promise<InviteLinkInfo | undefined> {
  const answer = await httpGet('/client/invite/person/link-info', { invitationCode }, { silent: true })
  if (!isOk(answer)) return undefined
  const data: Fields = dataOf(answer)
  const pictureOf = (fields: string[]) => resolveAssetUrl(textOf(...fields.map(field => data[field])))
  return {
    inviterDisplayName: textOf(data.inviterDisplayName),
    inviterAvatarUrl: pictureOf(['inviterAvatarUrl']),
    poster: { background: pictureOf(BACKGROUND_FIELDS), overlay: pictureOf(OVERLAY_FIELDS) },
  }
}
