/** What the app hears from the push service. Both carry the service's own records. */
export interface PushEvents {
  /** The phone is known to the service; the answer may already hold its id. */
  registered(answer?: unknown): void
  /** The user tapped a notification. */
  clicked(data: unknown): void
}

/** How Android names the kind of these notifications in its settings. */
export interface PushChannel {
  name: string
  desc: string
}

export interface PushService {
  /** Registers the phone. False when the build has no push service, or none yet. */
  start(events: PushEvents, channel: PushChannel): boolean
  /** The answer with the phone's id may come at once, late or never. */
  getDeviceId(answer: (result: unknown) => void): void
  clearBadge(): void
}
