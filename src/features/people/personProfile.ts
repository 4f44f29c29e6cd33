import { readSocialProfile, type SocialProfile } from '@/api/socialProfiles'
import { fieldsOf, isRecord, isSet, numberOf, textOf, type Fields } from '@/core/answer'
import { resolveAssetUrl } from '@/core/assets'
import { ownImUserId } from '@/core/ownIds'
import { translateText } from '@/i18n'

export interface HeroMediaItem {
  type: 'video' | 'image'
  url: string
}

/** Somebody of the elite network, as their card tells. */
export interface PersonProfile {
  clientAccountId: string
  /** Their id at the chat service. */
  userName: string
  /** What they call themselves. A real name is for them alone to tell. */
  name: string
  /** The name that the network gives them. */
  displayName: string
  organization: string
  avatar: string
  media: HeroMediaItem[]
  /** What their verified identity is marked with. */
  identityTag: string
  isVerified: boolean
  /** What they tell of their life has been looked at. */
  isProven: boolean
  hasRealName: boolean
  reputation: number
  strength: number
  bio: string
  profile: SocialProfile
  hasDigitalHuman: boolean
  /** "NONE" where the two have nothing to do with each other yet. */
  relation: { status: string; name: string }
}

const VIDEO = /\.(?:mp4|mov|webm|m4v|avi|mkv)(?:\?|$)/i

function mediaItem(entry: unknown): HeroMediaItem | undefined {
  const record = fieldsOf(entry)
  const url = isRecord(entry) ? textOf(record.fileUrl, record.url, record.path) : textOf(entry)
  if (!url) return undefined
  const type = textOf(record.fileType, record.type).toLowerCase()
  return { url: resolveAssetUrl(url), type: type !== 'image' && (type === 'video' || VIDEO.test(url)) ? 'video' : 'image' }
}

/** At most one film, always first; a person without any has their portrait. */
export function buildHeroMedia(person: Fields): HeroMediaItem[] {
  const listed = (Array.isArray(person.photoList) ? person.photoList : []).flatMap(entry => mediaItem(entry) ?? [])
  const media = listed.length
    ? listed
    : textOf(person.photoFileUrl)
        .split(',')
        .flatMap(entry => mediaItem(entry.trim()) ?? [])
  if (media.length)
    return [...media.filter(({ type }) => type === 'video').slice(0, 1), ...media.filter(({ type }) => type === 'image')]
  const portrait = textOf(person.mainPhotoUrl, person.avatarUrl)
  return portrait ? [{ type: 'image', url: resolveAssetUrl(portrait) }] : []
}

/** The server tells the state of somebody's verification in words, as "企业已认证", in the user's language. */
const saysVerified = (status: string) => ['已认证', translateText('已认证')].some(word => status.includes(word))

export const readPersonProfile = (person: Fields): PersonProfile => ({
  clientAccountId: textOf(person.clientAccountId),
  userName: textOf(person.userName),
  name: textOf(person.nickName, person.displayName),
  displayName: textOf(person.displayName, person.nickName),
  organization: textOf(person.organizationName),
  avatar: resolveAssetUrl(textOf(person.avatarUrl)),
  media: buildHeroMedia(person),
  identityTag: textOf(fieldsOf(person.personIdentityTag).tagName),
  isVerified: person.identityVerified === true,
  isProven: person.identityVerified === true || saysVerified(textOf(person.identityVerifyStatus)),
  hasRealName: !!textOf(person.realName),
  reputation: numberOf(person.reputationValue),
  strength: numberOf(person.strengthValue),
  bio: textOf(person.bio),
  profile: readSocialProfile(person),
  hasDigitalHuman: isSet(person.hasDigitalHuman),
  relation: {
    status: textOf(person.friendRelationStatus) || 'NONE',
    name: textOf(person.friendRelationStatusName) || '加好友',
  },
})

/** Why somebody cannot be asked for their friendship; empty when they can. */
export function friendRefusal({ relation, userName }: Pick<PersonProfile, 'relation' | 'userName'>): string {
  if (relation.status !== 'NONE') return relation.name
  if (!userName) return '该用户暂不支持加好友'
  return ownImUserId() ? '' : '请先登录再尝试'
}
