/*
 * Takes in batches of analytics events, keeps the newest in memory and tells the sender which ones
 * arrived and which it needn't send again.
 */
import { Hono } from 'hono'
import type { AnalyticsBatch, AnalyticsEvent } from '@/core/analytics/events'
import { ok, refuse, type Family } from '../server'

/**
 * The most events kept, over all installations together.
 */
const KEPT = 2000

type StoredEvent = AnalyticsEvent & Omit<AnalyticsBatch, 'events'>

const stored: StoredEvent[] = []

/**
 * `Number.isFinite` converts nothing, so a time sent as a string counts as missing.
 */
const isComplete = (event: Partial<AnalyticsEvent>): boolean =>
  !!event.eventId && !!event.eventName && !!event.sessionId && Number.isFinite(event.eventTime)

export default {
  open: new Hono()
    .post('/client/analytics/events/batch', async c => {
      const { events, ...batch } = await c.req.json<AnalyticsBatch>()
      if (!batch.anonymousId || !batch.clientType || !Array.isArray(events)) return c.json(refuse('参数错误', 400))
      const complete = events.filter(isComplete)
      for (const event of complete) {
        // A batch sent again adds nothing, yet its events are acknowledged below, so the sender
        // can drop them.
        if (!stored.some(({ eventId }) => eventId === event.eventId)) stored.push({ ...batch, ...event })
      }
      // With 2003 events the oldest three go. Below the limit the count is negative, which
      // `splice` takes as zero.
      stored.splice(0, stored.length - KEPT)
      return c.json(
        ok({
          acknowledgedEventIds: complete.map(event => event.eventId),
          rejectedEvents: events
            .filter(event => !isComplete(event))
            .map(event => ({ eventId: String(event.eventId), retryable: false })),
        }),
      )
    })
    /** What arrived from one installation, for tests. */
    .get('/control/analytics/:anonymousId', c =>
      c.json(stored.filter(event => event.anonymousId === c.req.param('anonymousId'))),
    ),
} satisfies Family
