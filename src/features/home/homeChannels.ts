import { getCareerOptions } from '@/api/careerOptions'
import { CAREER_ITEM_KINDS } from '@/features/items/kinds'
import { storage } from '@/platform/storage'

/** Shows every kind, and always comes first. */
export const RECOMMEND_CHANNEL = '推荐'

const KINDS = [...CAREER_ITEM_KINDS].sort((a, b) => a.channel - b.channel)

/** The channels of the home tab and the kind of business items that each shows, as the server names it. */
export const HOME_CHANNEL_CODES: Readonly<Record<string, string>> = {
  [RECOMMEND_CHANNEL]: 'recommend',
  ...Object.fromEntries(KINDS.map(({ label, itemType }) => [label, itemType])),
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

export const unselectedHomeChannels = (channels: readonly string[]): string[] =>
  DEFAULT_HOME_CHANNELS.filter(channel => !channels.includes(channel))

/** What the server calls these channels. */
export const channelLabelsToCodes = (channels: readonly string[]): string[] =>
  channels.flatMap(channel => HOME_CHANNEL_CODES[channel] ?? [])

/** The choice that the server keeps; empty when it has none. */
async function fetchHomeChannels(): Promise<string[]> {
  const codes = await getCareerOptions()
  return codes.flatMap(code => DEFAULT_HOME_CHANNELS.filter(channel => HOME_CHANNEL_CODES[channel] === code))
}

/** The same to be changed. Where the server has none, that of the phone is. */
export async function getHomeChannels(): Promise<string[]> {
  const channels = await fetchHomeChannels()
  return channels.length ? normalizeHomeChannels(channels) : loadHomeChannels()
}

/** Takes over the choice that the server keeps; null when it has none. */
export async function syncHomeChannelsFromCareerOptions(): Promise<string[] | null> {
  const asked = loadHomeChannels().join()
  const channels = await fetchHomeChannels().catch(() => [])
  // The user has chosen others meanwhile.
  if (loadHomeChannels().join() !== asked) return null
  return channels.length ? saveHomeChannels(channels) : null
}
