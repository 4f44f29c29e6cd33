import { getCareerOptions } from '@/api/careerOptions'
import { storage } from '@/platform/storage'

/** Shows every kind, and always comes first. */
export const RECOMMEND_CHANNEL = '推荐'

/** The channels of the home tab and the kind of business items that each shows, as the server names it. */
export const HOME_CHANNEL_CODES: Readonly<Record<string, string>> = {
  [RECOMMEND_CHANNEL]: 'recommend',
  投融资: 'career_financing',
  政府招商: 'government_courtship_financing',
  招标采购: 'bidding_procurement',
  找合伙: 'find_partner',
  产品交易: 'supply_chain',
  行业资讯: 'consult_imagetext',
  短视频: 'consult_video',
  服务交易: 'provide_services',
  企业招商: 'business_investment',
  培训招生: 'training_enrollment',
  会展招商: 'meeting_courtship',
}
export const DEFAULT_HOME_CHANNELS: readonly string[] = Object.keys(HOME_CHANNEL_CODES)

const STORAGE_KEY = 'homeChannels'

/** The known channels among these, each once. */
export function normalizeHomeChannels(channels: unknown): string[] {
  const known = Array.isArray(channels) ? channels.filter(channel => DEFAULT_HOME_CHANNELS.includes(channel)) : []
  return [...new Set([RECOMMEND_CHANNEL, ...known])]
}

/** The user's choice, all of them before there is one. */
export function loadHomeChannels(): string[] {
  const stored = storage.get(STORAGE_KEY)
  return Array.isArray(stored) && stored.length ? normalizeHomeChannels(stored) : [...DEFAULT_HOME_CHANNELS]
}

export function saveHomeChannels(channels: unknown): string[] {
  const normalized = normalizeHomeChannels(channels)
  storage.set(STORAGE_KEY, normalized)
  return normalized
}

/** Takes over the choice that the server keeps; null when it has none. */
export async function syncHomeChannelsFromCareerOptions(): Promise<string[] | null> {
  const codes = await getCareerOptions().catch(() => [])
  const channels = codes.flatMap(code => DEFAULT_HOME_CHANNELS.filter(channel => HOME_CHANNEL_CODES[channel] === code))
  return channels.length ? saveHomeChannels(channels) : null
}
