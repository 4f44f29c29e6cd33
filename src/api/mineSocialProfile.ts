import { dataOf, fieldsOf, firstOf, isRecord, isSet, jsonOf, numberOf, textOf, type Fields } from '@/core/answer'
import { secondText } from '@/core/dates'
import { httpGet, httpPost } from '@/core/request'

type VerifyStatus = 'unverified' | 'reviewing' | 'verified'

const DENIED = /[未不]|驳回|拒绝|reject|unverif|\bnot\b/i
const REVIEWED = /审核|review/i
const APPROVED = /已认证|已認證|通过|verified/i

/** The server tells it as a number or in words. */
export function normalizeVerifyStatus(value: unknown): VerifyStatus {
  const text = textOf(value)
  if (Number.isFinite(Number(text))) return (['unverified', 'reviewing', 'verified'] as const)[Number(text)] ?? 'unverified'
  if (DENIED.test(text)) return 'unverified'
  return REVIEWED.test(text) ? 'reviewing' : APPROVED.test(text) ? 'verified' : 'unverified'
}

/** The name of a status only ever tells of a rejection. */
export const normalizeReviewStatus = (status: unknown, name: unknown): VerifyStatus | 'rejected' =>
  /驳回|拒绝|reject/i.test(`${textOf(status)} ${textOf(name)}`) ? 'rejected' : normalizeVerifyStatus(status)

/** Something that the user tells of themselves, with its place in the server's list. */
export interface SocialEntry {
  text: string
  index: number
}

/** Entries are records or texts; some texts are whole lists, written out as JSON. */
export function parseSocialTextList(value: unknown): SocialEntry[] {
  const list = jsonOf(value)
  if (!Array.isArray(list)) return []
  return list
    .flatMap((entry: unknown) => {
      const inner = jsonOf(entry)
      return Array.isArray(inner) ? inner : [entry]
    })
    .map((entry, index) => ({ text: textOf(isRecord(entry) ? entry.content : entry), index }))
    .filter(({ text }) => text)
}

/** How the user appears among the people of the elite network. */
export interface MineSocialProfile {
  clientAccountId: string
  nickName: string
  /** Empty until it is proved. */
  realName: string
  avatarUrl: string
  identity: VerifyStatus
  identityTag: string
  hasDigitalHuman: boolean
  /** What the digital double knows of the user. */
  knowledge: string
  bio: string
  isVisible: boolean
  showsRealName: boolean
  digitalHumanTalks: boolean
  /** Records of pictures and films. */
  media: unknown[]
  birthPlace: string
  graduationSchool: string
  occupation: string
  deeds: SocialEntry[]
  news: SocialEntry[]
  review: VerifyStatus | 'rejected'
  /** The same in the server's own words. */
  reviewText: string
  rejectReason: string
}

/** 1 switches off; whatever else it says, or nothing, is on. */
const isOn = (value: unknown): boolean => numberOf(value) !== 1

export function readMineSocialProfile(source: unknown): MineSocialProfile {
  const profile = fieldsOf(source)
  return {
    clientAccountId: textOf(profile.clientAccountId),
    nickName: textOf(profile.nickName),
    realName: textOf(profile.realName),
    avatarUrl: textOf(profile.avatarUrl),
    identity: normalizeVerifyStatus(firstOf(profile.identityVerifyStatus, profile.identityType)),
    identityTag: textOf(profile.identityTag),
    hasDigitalHuman: isSet(profile.hasDigitalHuman),
    knowledge: textOf(profile.digitalHumanKnowledgeWork, profile.knowledgeWork),
    bio: textOf(profile.bio),
    isVisible: isOn(profile.profileVisible),
    showsRealName: isOn(profile.showRealName),
    digitalHumanTalks: isOn(profile.openDigitalHumanChat),
    media: [profile.photoList, profile.photo, profile.photos].find(Array.isArray) ?? [],
    birthPlace: textOf(profile.birthPlace),
    graduationSchool: textOf(profile.graduationSchool),
    occupation: textOf(profile.occupation),
    deeds: parseSocialTextList(firstOf(profile.deedList, profile.content)),
    news: parseSocialTextList(firstOf(profile.newsReportList, profile.newsContent)),
    review: normalizeReviewStatus(profile.reviewStatus, profile.reviewStatusName),
    reviewText: textOf(profile.reviewStatusName, profile.reviewStatus),
    rejectReason: textOf(profile.rejectReason),
  }
}

export const getMineSocialProfile = async (): Promise<MineSocialProfile> =>
  readMineSocialProfile(dataOf(await httpGet('/client/mine/social/profile/detail')))

/** All of these are silent: the page tells how it went. */
const change = (path: string, body: Fields = {}): Promise<unknown> =>
  httpPost(`/client/mine/social/profile/${path}`, body, { silent: true, accept: { flags: true } })

const offFlag = (isOn: boolean): 0 | 1 => (isOn ? 0 : 1)

interface PersonalInfo extends Pick<MineSocialProfile, 'bio' | 'isVisible' | 'showsRealName' | 'digitalHumanTalks'> {
  /** Addresses, the main picture first. Left out, pictures and film stay as they are. */
  media?: { photos: readonly string[]; video: string }
}

export function saveMineSocialProfile({ bio, isVisible, showsRealName, digitalHumanTalks, media }: PersonalInfo) {
  const uploadedTime = secondText()
  const photoList = media && [
    ...media.photos.map((fileUrl, i) => ({ fileUrl, fileType: 'image', isMain: i ? 1 : 0, uploadedTime })),
    ...(media.video ? [{ fileUrl: media.video, fileType: 'video', isMain: 1, uploadedTime }] : []),
  ]
  return change('save', {
    bio: bio.trim(),
    profileVisible: offFlag(isVisible),
    showRealName: offFlag(showsRealName),
    openDigitalHumanChat: offFlag(digitalHumanTalks),
    ...(photoList && { photoList }),
  })
}

const add = (list: string) => (text: string) => change(`${list}/add`, { content: [{ content: text }] })
const remove = (list: string) => (index: number) => change(`${list}/delete`, { index })

export const addSocialProfileDeed = add('deed')
export const deleteSocialProfileDeed = remove('deed')
export const addSocialProfileNews = add('news')
export const deleteSocialProfileNews = remove('news')

export type EncyclopediaFacts = Pick<MineSocialProfile, 'birthPlace' | 'graduationSchool' | 'occupation'>

export const saveSocialProfileAuditInfo = ({ birthPlace, graduationSchool, occupation }: EncyclopediaFacts) =>
  change('audit-info/save', {
    birthPlace: birthPlace.trim(),
    graduationSchool: graduationSchool.trim(),
    occupation: occupation.trim(),
  })

export const submitSocialProfileReview = () => change('review/submit')
