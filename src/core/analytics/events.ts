import { deviceInfo } from '@/platform/device'
import { appHost } from '@/platform/native/shell'
import { currentRoute } from '@/platform/pages'

export const ANALYTICS_EVENTS = Object.freeze({
  CLIENT_FOREGROUNDED: 'client_foregrounded',
  LOGIN_PAGE_VIEWED: 'login_page_viewed',
  LOGIN_SUBMITTED: 'login_submitted',
  LOGIN_RESULT_RECEIVED: 'login_result_received',
  POST_LOGIN_DESTINATION_VIEWED: 'post_login_destination_viewed',
  LOGOUT_CLICKED: 'logout_clicked',
})

/** Other names are tracked only with `allowUnregisteredEvent`. */
export const ANALYTICS_EVENT_NAMES: readonly string[] = Object.freeze(Object.values(ANALYTICS_EVENTS))

export const ANALYTICS_LIMITS = Object.freeze({
  BATCH_SIZE: 30,
  /** UTF-8 bytes of a batch's JSON text. */
  BATCH_BYTES: 131_072,
  /** How many queued events are sent at once. */
  FLUSH_SIZE: 10,
  FLUSH_INTERVAL_MS: 20_000,
  SESSION_TIMEOUT_MS: 1_800_000,
  MAX_QUEUE_SIZE: 5000,
  MAX_PROPERTY_STRING_LENGTH: 2048,
  MAX_RETRY_DELAY_MS: 300_000,
})

type AnalyticsProperties = Record<string, string | number | boolean | string[]>

export interface AnalyticsEvent {
  eventId: string
  eventName: string
  eventVersion: number
  /** In milliseconds since 1970. */
  eventTime: number
  sessionId: string
  clientVersion: string
  sdkVersion: string
  pagePath: string
  properties: AnalyticsProperties
}

export interface AnalyticsBatch {
  anonymousId: string
  clientType: string
  events: AnalyticsEvent[]
}

export const analyticsId = (prefix: 'evt' | 'aid' | 'ss'): string =>
  `${prefix}_${Date.now()}_${Math.random().toString(36).slice(2, 12)}`

export const jsonByteSize = (value: unknown): number => new TextEncoder().encode(JSON.stringify(value)).length

/** The kind of client that the server knows this one as. */
export function resolveClientType(): string {
  const host = appHost()
  if (host === 'miniProgram') return 'WECHAT_MINI_PROGRAM'
  const { platform } = deviceInfo()
  return host === 'app' && (platform === 'ios' || platform === 'android') ? `APP_${platform.toUpperCase()}` : 'H5'
}

export function normalizePagePath(path: string): string {
  const bare = path.trim().replace(/[?#].*$/s, '')
  return (bare && !bare.startsWith('/') ? `/${bare}` : bare).slice(0, 255)
}

export const currentPagePath = (): string => normalizePagePath(currentRoute())

const PROPERTY_NAME = /^[a-z]\w{0,63}$/i
/** What names a person or opens an account never leaves the phone. */
const PRIVATE_NAME = /token|password|passwd|pwd|phone|mobile|email|idcard|identitycard|usersig/i

/** The flat record to send, without its empty properties; undefined when a name or value forbids the whole event. */
export function sanitizeAnalyticsProperties(properties: unknown = {}): AnalyticsProperties | undefined {
  if (properties === null) return {}
  if (typeof properties !== 'object' || Array.isArray(properties)) return undefined
  const clean: AnalyticsProperties = {}
  for (const [name, value] of Object.entries(properties)) {
    if (!PROPERTY_NAME.test(name) || PRIVATE_NAME.test(name)) return undefined
    if (value === undefined || value === null) continue
    if (typeof value === 'string') clean[name] = cut(value)
    else if (typeof value === 'boolean' || Number.isFinite(value)) clean[name] = value as boolean | number
    else if (Array.isArray(value) && value.every(item => typeof item === 'string')) clean[name] = value.map(cut)
    else return undefined
  }
  return clean
}

const cut = (text: string): string => text.slice(0, ANALYTICS_LIMITS.MAX_PROPERTY_STRING_LENGTH)
