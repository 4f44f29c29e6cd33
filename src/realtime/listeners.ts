type Listener<Payload> = (payload: Payload) => unknown

/** What the listeners of an event made of it. */
export interface Reception {
  /** Anybody listened. */
  heard: boolean
  /** A listener threw. */
  failed: boolean
  /** What the others returned. */
  answers: unknown[]
}

/** Who follows which event of a channel. Unlike a bus it tells what they made of it. */
export class Listeners<Events> {
  private readonly byEvent = new Map<keyof Events, Set<Listener<never>>>()

  /** Answers how to stop listening. */
  on<K extends keyof Events>(event: K, listener: Listener<Events[K]>): () => void {
    const own = this.byEvent.get(event) ?? new Set()
    this.byEvent.set(event, own.add(listener))
    return () => this.off(event, listener)
  }

  off<K extends keyof Events>(event: K, listener: Listener<Events[K]>): void {
    this.byEvent.get(event)?.delete(listener)
  }

  clear(): void {
    this.byEvent.clear()
  }

  tell<K extends keyof Events>(event: K, payload: Events[K]): Reception {
    const listeners = [...(this.byEvent.get(event) ?? [])]
    const answers: unknown[] = []
    for (const listener of listeners) {
      try {
        answers.push(listener(payload as never))
      } catch (error) {
        reportError(error)
      }
    }
    return { heard: listeners.length > 0, failed: answers.length < listeners.length, answers }
  }
}

/** A listener that takes every event: a failure of its own is reported, and the channel goes on. */
export const takingAll =
  <Payload>(listener: Listener<Payload>): Listener<Payload> =>
  payload => {
    try {
      listener(payload)
    } catch (error) {
      reportError(error)
    }
  }
