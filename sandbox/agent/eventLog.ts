import { RELIABLE_PROTOCOL } from '@/realtime/agentVocabulary'

let [time, count] = [0, 0]

/** Two numbers that only grow, joined by a dash. */
function nextEventId(): string {
  const now = Math.max(time, Date.now())
  count = now === time ? count + 1 : 0
  time = now
  return `${time}-${count}`
}

interface ReliableFrame {
  protocolVersion: number
  eventId: string
}

/** What the phone has not acknowledged yet, in order. */
export class EventLog<Frame extends object> {
  private frames: (Frame & ReliableFrame)[] = []

  add(frame: Frame): Frame & ReliableFrame {
    const event = { protocolVersion: RELIABLE_PROTOCOL, eventId: nextEventId(), ...frame }
    this.frames.push(event)
    return event
  }

  /** All that came after the last event that the phone has taken; all of it when that one is long gone. */
  after(eventId?: string | null): (Frame & ReliableFrame)[] {
    return this.frames.slice(this.frames.findIndex(frame => frame.eventId === eventId) + 1)
  }

  acknowledge(eventId: string): void {
    this.frames = this.after(eventId)
  }
}
