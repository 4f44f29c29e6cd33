import { storage } from '@/platform/storage'
import { dataOf, fieldsOf, listOf, numberOf, rowsOf, textOf } from '../answer'
import { APP_VERSION } from '../config'
import { httpPost } from '../request'
import {
  ANALYTICS_EVENT_NAMES,
  ANALYTICS_EVENTS,
  ANALYTICS_LIMITS,
  analyticsId,
  currentPagePath,
  jsonByteSize,
  normalizePagePath,
  resolveClientType,
  sanitizeAnalyticsProperties,
  type AnalyticsBatch,
  type AnalyticsEvent,
} from './events'

export const ANALYTICS_STORAGE_KEYS = Object.freeze({
  ANONYMOUS_ID: 'quorvane_analytics_anonymous_id',
  SESSION: 'quorvane_analytics_session',
  QUEUE: 'quorvane_analytics_queue',
})

interface AnalyticsConfig {
  /** Events are gathered in memory only; nothing but an explicit `flush` sends them. */
  previewOnly?: boolean
  clientType?: string
  clientVersion?: string
  /** An answer that names no event at all counts for the whole batch. */
  acceptWholeBatchOnSuccess?: boolean
}

interface TrackOptions {
  eventId?: string
  eventVersion?: number
  eventTime?: number
  clientVersion?: string
  /** Stands for the page in front, also when it is empty. */
  pagePath?: string
  allowUnregisteredEvent?: boolean
}

interface FlushResult {
  sent: number
  remaining: number
  response?: unknown
}

let config: AnalyticsConfig = {}
let initialized = false
let queue: AnalyticsEvent[] = []
let anonymousId = ''
let session: { id: string; lastActivityAt: number } | undefined
let flushTimer: ReturnType<typeof setTimeout> | undefined
let retryTimer: ReturnType<typeof setTimeout> | undefined
let retries = 0
let flight: Promise<FlushResult> | undefined

function analyticsAnonymousId(): string {
  anonymousId ||= textOf(storage.get(ANALYTICS_STORAGE_KEYS.ANONYMOUS_ID))
  if (!anonymousId) {
    anonymousId = analyticsId('aid')
    storage.set(ANALYTICS_STORAGE_KEYS.ANONYMOUS_ID, anonymousId)
  }
  return anonymousId
}

function loadSession(): void {
  const { id, lastActivityAt } = fieldsOf(storage.get(ANALYTICS_STORAGE_KEYS.SESSION))
  if (textOf(id)) session ??= { id: textOf(id), lastActivityAt: numberOf(lastActivityAt) }
}

function startSession(time: number): string {
  session = { id: analyticsId('ss'), lastActivityAt: time }
  storage.set(ANALYTICS_STORAGE_KEYS.SESSION, session)
  return session.id
}

/** The session that an event of this time belongs to; half an hour without one ends it. */
function touchAnalyticsSession(time = Date.now()): string {
  loadSession()
  if (!session || time - session.lastActivityAt >= ANALYTICS_LIMITS.SESSION_TIMEOUT_MS) return startSession(time)
  session.lastActivityAt = time
  storage.set(ANALYTICS_STORAGE_KEYS.SESSION, session)
  return session.id
}

function persistAnalyticsQueue(): void {
  if (queue.length) storage.set(ANALYTICS_STORAGE_KEYS.QUEUE, queue)
  else storage.remove(ANALYTICS_STORAGE_KEYS.QUEUE)
}

/** Answers how many of them stood in the queue. */
function removeAnalyticsEvents(ids: ReadonlySet<string>): number {
  const before = queue.length
  queue = queue.filter(event => !ids.has(event.eventId))
  if (queue.length < before) persistAnalyticsQueue()
  return before - queue.length
}

const batchOf = (events: AnalyticsEvent[]): AnalyticsBatch => ({
  anonymousId: analyticsAnonymousId(),
  clientType: config.clientType || resolveClientType(),
  events,
})

const postAnalyticsBatch = (batch: AnalyticsBatch): Promise<unknown> =>
  httpPost('/client/analytics/events/batch', batch, { unasked: true })

function nextBatch(): AnalyticsBatch {
  const events: AnalyticsEvent[] = []
  for (const event of queue.slice(0, ANALYTICS_LIMITS.BATCH_SIZE)) {
    // One that is too large by itself travels alone, so that it cannot block the others.
    if (events.length && jsonByteSize(batchOf([...events, event])) > ANALYTICS_LIMITS.BATCH_BYTES) break
    events.push(event)
  }
  return batchOf(events)
}

/** The ids that the server has stored or will never take. */
function settledIds(answer: unknown, batch: AnalyticsBatch): Set<string> {
  const { acknowledgedEventIds, rejectedEvents } = dataOf(answer)
  const acknowledged = listOf(acknowledgedEventIds)
  const rejected = rowsOf(rejectedEvents)
  if (!acknowledged.length && !rejected.length && config.acceptWholeBatchOnSuccess)
    return new Set(batch.events.map(event => event.eventId))
  const refused = rejected.filter(({ retryable }) => retryable === false).map(({ eventId }) => eventId)
  return new Set([...acknowledged, ...refused].map(String))
}

const RETRYABLE_WORDS = ['network', 'timeout', 'request:fail', 'connection', 'socket', 'dns']

function isRetryableAnalyticsError(failure: unknown): boolean {
  const { statusCode, status, code, errMsg, message } = fieldsOf(failure)
  for (const value of [statusCode ?? status, code]) {
    const family = Math.floor(Number(value) / 100)
    if (family === 4 || family === 5) return family === 5
  }
  const text = textOf(errMsg, message).toLowerCase()
  return RETRYABLE_WORDS.some(word => text.includes(word))
}

function stopTimers(): void {
  clearTimeout(flushTimer)
  clearTimeout(retryTimer)
  flushTimer = retryTimer = undefined
}

const flushQuietly = (): void => void analyticsTracker.flush().catch(() => undefined)

function scheduleAnalyticsFlush(delay: number = ANALYTICS_LIMITS.FLUSH_INTERVAL_MS): void {
  if (!queue.length || flushTimer || flight) return
  flushTimer = setTimeout(() => {
    flushTimer = undefined
    flushQuietly()
  }, delay)
}

function scheduleRetry(): void {
  if (!queue.length || retryTimer) return
  retryTimer = setTimeout(
    () => {
      retryTimer = undefined
      flushQuietly()
    },
    Math.min(1000 * 2 ** retries++, ANALYTICS_LIMITS.MAX_RETRY_DELAY_MS),
  )
}

async function send(batch: AnalyticsBatch): Promise<FlushResult> {
  let sent = 0
  try {
    const response = await postAnalyticsBatch(batch)
    sent = removeAnalyticsEvents(settledIds(response, batch))
    retries = 0
    clearTimeout(retryTimer)
    retryTimer = undefined
    return { sent, remaining: queue.length, response }
  } catch (failure) {
    if (isRetryableAnalyticsError(failure)) {
      scheduleRetry()
    } else {
      removeAnalyticsEvents(new Set(batch.events.map(event => event.eventId)))
      retries = 0
    }
    throw failure
  } finally {
    flight = undefined
    if (!retryTimer) scheduleAnalyticsFlush(sent ? 0 : undefined)
  }
}

function createEvent(eventName: string, properties: unknown, options: TrackOptions): AnalyticsEvent | undefined {
  const clean = sanitizeAnalyticsProperties(properties)
  if (!clean) return undefined
  const eventTime = numberOf(options.eventTime) || Date.now()
  const event = {
    eventId: textOf(options.eventId) || analyticsId('evt'),
    eventName,
    eventVersion: numberOf(options.eventVersion) || 1,
    eventTime,
    sessionId: touchAnalyticsSession(eventTime),
    clientVersion: textOf(options.clientVersion, config.clientVersion, APP_VERSION),
    sdkVersion: '1.0.0',
    pagePath: options.pagePath === undefined ? currentPagePath() : normalizePagePath(options.pagePath),
    properties: clean,
  }
  return jsonByteSize(batchOf([event])) > ANALYTICS_LIMITS.BATCH_BYTES ? undefined : event
}

/** Events of the sign-in funnel and the app's use, kept through restarts until the server has them. */
export const analyticsTracker = {
  init(options: AnalyticsConfig = {}): void {
    config = { ...config, ...options }
    if (initialized) return
    initialized = true
    analyticsAnonymousId()
    loadSession()
    queue = (listOf(storage.get(ANALYTICS_STORAGE_KEYS.QUEUE)) as AnalyticsEvent[]).filter(event => event?.eventId)
    if (!config.previewOnly) scheduleAnalyticsFlush(0)
  },

  /** Answers the event's id, or null when its name or properties are refused. Never throws. */
  track(name: string, properties: Record<string, unknown> = {}, options: TrackOptions = {}): string | null {
    this.init()
    const eventName = name.trim()
    if (!eventName || !(options.allowUnregisteredEvent || ANALYTICS_EVENT_NAMES.includes(eventName))) return null
    const event = createEvent(eventName, properties, options)
    if (!event) return null

    // Its only worth is its moment: it is sent once and never kept.
    if (eventName === ANALYTICS_EVENTS.CLIENT_FOREGROUNDED) {
      if (!config.previewOnly) postAnalyticsBatch(batchOf([event])).catch(() => undefined)
      return event.eventId
    }
    queue = [...queue, event].slice(-ANALYTICS_LIMITS.MAX_QUEUE_SIZE)
    if (config.previewOnly) return event.eventId
    persistAnalyticsQueue()
    if (queue.length >= ANALYTICS_LIMITS.FLUSH_SIZE) flushQuietly()
    else scheduleAnalyticsFlush()
    return event.eventId
  },

  /** Sends the next batch, or joins the one on its way. Rejects when the server did not take it. */
  flush(): Promise<FlushResult> {
    this.init()
    if (flight) return flight
    if (!queue.length) return Promise.resolve({ sent: 0, remaining: 0 })
    clearTimeout(flushTimer)
    flushTimer = undefined
    flight = send(nextBatch())
    return flight
  },

  startNewSession: (): string => startSession(Date.now()),

  getState() {
    this.init()
    return {
      anonymousId: analyticsAnonymousId(),
      sessionId: touchAnalyticsSession(),
      queueSize: queue.length,
      events: [...queue],
      initialized,
    }
  },

  /** Forgets everything, stored or not; a batch on its way still arrives. */
  reset(): void {
    stopTimers()
    queue = []
    session = undefined
    anonymousId = ''
    initialized = false
    retries = 0
    for (const key of Object.values(ANALYTICS_STORAGE_KEYS)) storage.remove(key)
  },
}
