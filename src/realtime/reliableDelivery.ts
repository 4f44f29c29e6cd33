/** Event ids are two numbers joined by a dash, as "12-3". Positive when `a` is the newer one. */
export function compareEventIds(a: string, b?: string | null): number {
  if (!b) return 1
  if (a === b) return 0
  const numbers = (id: string) => id.split('-').map(part => Number(part) || 0)
  const [[a1 = 0, a2 = 0], [b1 = 0, b2 = 0]] = [numbers(a), numbers(b)]
  return Math.sign(a1 - b1 || a2 - b2) || -1
}

/**
 * Keeps count of a stream whose events come until they are acknowledged, and again after every reconnection from the last
 * acknowledged one on. An event that its listeners refused holds back all newer ones, or it would count as acknowledged.
 */
export class ReliableDelivery {
  private refusedEventId?: string

  constructor(public lastAckEventId: string | null = null) {}

  /** "repeated" was taken before and needs only its acknowledgement; "early" has to wait for a refused one. */
  judge(eventId: string): 'new' | 'repeated' | 'early' {
    if (compareEventIds(eventId, this.lastAckEventId) <= 0) return 'repeated'
    return this.refusedEventId && compareEventIds(eventId, this.refusedEventId) > 0 ? 'early' : 'new'
  }

  take(eventId: string): void {
    this.lastAckEventId = eventId
    if (this.refusedEventId === eventId) this.refusedEventId = undefined
  }

  refuse(eventId: string): void {
    if (!this.refusedEventId || compareEventIds(eventId, this.refusedEventId) < 0) this.refusedEventId = eventId
  }
}
