import { pause } from '@/platform/pause'
import type { WebSocket } from 'ws'
import { perAccount } from '../world'

/** How bad the network between an account's phone and the agent service is. Chances are per frame, from 0 to 1. */
interface Weather {
  /** The connection breaks, and what was under way is lost. */
  drop: number
  /** Each frame is late, by up to so many milliseconds. */
  delay: number
  /** A frame comes once more, later. */
  repeat: number
  /** A frame lets those of other turns and channels pass. Within one, the connection keeps the order. */
  reorder: number
  /** Makes the same weather again. */
  seed: number
}

const CALM: Weather = { drop: 0, delay: 0, repeat: 0, reorder: 0, seed: 1 }

/** Numbers from 0 to 1 that depend on the seed alone. */
export function randomFrom(seed: number): () => number {
  let state = seed
  return () => {
    state = (state + 0x6d2b79f5) | 0
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }
}

export const weatherOf = perAccount(() => ({ ...CALM, random: randomFrom(CALM.seed) }))

export function setWeather(account: Parameters<typeof weatherOf>[0], changes: Partial<Weather>): void {
  const weather = Object.assign(weatherOf(account), CALM, changes)
  weather.random = randomFrom(weather.seed)
}

/** One connection of the agent service, through the account's weather. */
export class Line {
  /** The last frame under way in each stream; the next one follows it. */
  private readonly streams = new Map<string, Promise<void>>()

  constructor(
    private readonly socket: WebSocket,
    private readonly weather: ReturnType<typeof weatherOf>,
    handle: (text: string) => void,
  ) {
    socket.on('message', data => this.carry('from the phone', () => handle(String(data))))
  }

  /** Frames of the same stream keep their order. */
  send(frame: object | string, stream: string): void {
    const text = typeof frame === 'string' ? frame : JSON.stringify(frame)
    this.carry(stream, () => this.socket.send(text))
  }

  private carry(stream: string, arrive: () => void): void {
    const { random, drop, delay, repeat, reorder } = this.weather
    const late = random() * delay + (random() < reorder ? delay * 5 : 0)
    // It sets out now, whatever else is on its way.
    const journey = late && pause(late)
    const travel = async () => {
      await journey
      if (!this.isOpen) return
      const breaks = random() < drop
      if (!breaks || random() < 0.5) arrive()
      if (breaks) return this.socket.terminate()
      if (random() < repeat) void pause(random() * delay * 5).then(() => this.isOpen && arrive())
    }
    this.streams.set(stream, (this.streams.get(stream) ?? Promise.resolve()).then(travel))
  }

  private get isOpen(): boolean {
    return this.socket.readyState === this.socket.OPEN
  }
}
