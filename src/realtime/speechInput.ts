import { fieldsOf, parseJson, textOf, type Fields } from '@/core/answer'
import { SAMPLE_RATE, startRecording, type Recording } from '@/platform/recorder'
import { CLOSE_CODES } from '@/platform/socket'
import { agentConnection } from './agentConnection'
import { ReconnectingSocket } from './reconnectingSocket'

/**
 * How a recognition ended: "over", when all was said that the service has to say; "too short", when the microphone was not even
 * on; at the user's word; or because the microphone was refused, could not record, or the service was out of reach.
 */
export type SpeechEnd = 'over' | 'too short' | 'cancelled' | 'refused' | 'no recorder' | 'no connection'

export interface SpeechEvents {
  /** The service is there, and the user may speak. */
  onStart?: () => void
  /** All that was understood so far; may be empty. */
  onText?: (text: string) => void
  /** The service has trouble; the recognition goes on. */
  onTrouble?: (message: string) => void
  /** Each piece of the recording. Whoever takes them gets all until the user has finished, also without the service. */
  onAudio?: (pcm: ArrayBuffer) => void
  /** Always comes, and last; `reason` is the recorder's own word. */
  onEnd: (end: SpeechEnd, reason?: string) => void
}

/** In bytes: as much sound as may wait here, and as much as may wait in the socket. */
const MOST_WAITING = 1_048_576
const RETRY_MS = 30
/** How long the final text may take once all was sent. */
const PATIENCE_MS = 5000

function textIn(answer: unknown): string {
  const { raw, result, text } = fieldsOf(answer)
  const inner = fieldsOf(fieldsOf(raw).result)
  const utterances = Array.isArray(inner.utterances) ? inner.utterances : []
  return textOf(inner.text, fieldsOf(result).text, text) || utterances.map(part => textOf(fieldsOf(part).text)).join('')
}

/** Turns speech into text while the user speaks: one object for each time they do. */
export class SpeechInput {
  private recording?: Recording
  /** Sound that the service cannot take yet. */
  private waiting: ArrayBuffer[] = []
  private isReady = false
  private finishing?: Promise<void>
  /** The service knows that there is no more. */
  private isToldAll = false
  /** How the service ended while the recording goes on. */
  private lost?: SpeechEnd
  private isOver = false
  private retry?: ReturnType<typeof setTimeout>
  private patience?: ReturnType<typeof setTimeout>
  private readonly connection: ReconnectingSocket

  constructor(
    address: string,
    private readonly events: SpeechEvents,
  ) {
    this.connection = new ReconnectingSocket(
      { address: () => address, headers: agentConnection.headers },
      {
        onOpen: () => {
          this.tell({ event: 'asr.start', sampleRate: SAMPLE_RATE, format: 'pcm', channels: 1 })
          this.events.onStart?.()
        },
        onMessage: data => typeof data === 'string' && this.take(fieldsOf(parseJson(data))),
        onTimeout: () => this.lose('no connection'),
        onError: () => this.lose('no connection'),
        onClose: ({ code }) => this.lose(code === CLOSE_CODES.ENDED ? 'over' : 'no connection'),
      },
    )
    void this.start()
  }

  /** The user has finished: answers when the last sound is there. It is still sent, and the final text awaited. */
  finish(): Promise<void> {
    return (this.finishing ??= this.stopRecording())
  }

  /** Ends it at once; no text comes any more. */
  cancel(): void {
    this.end('cancelled')
  }

  private async stopRecording(): Promise<void> {
    if (!this.recording) return this.end('too short')
    this.awaitFinal()
    await this.recording.stop()
    this.recording = undefined
    if (this.lost) this.end(this.lost)
    else this.flush()
  }

  private async start(): Promise<void> {
    try {
      const recording = await startRecording(pcm => this.hear(pcm))
      if (recording === 'refused') return this.end('refused')
      if (this.isOver) return void recording.stop()
      this.recording = recording
      this.connection.connect({})
    } catch (error) {
      this.end('no recorder', (error as Error).message)
    }
  }

  private take(answer: Fields): void {
    switch (answer.event) {
      case 'asr.ready':
        this.isReady = true
        return this.flush()
      case 'asr.partial':
      case 'asr.sentence_end':
        return this.events.onText?.(textIn(answer))
      case 'asr.final':
      case 'asr.completed':
        this.events.onText?.(textIn(answer))
        // Who pauses goes on speaking.
        return this.isToldAll ? this.end('over') : undefined
      case 'asr.error':
        return this.events.onTrouble?.(textOf(answer.message))
      case 'asr.closed':
        return this.lose('over')
    }
  }

  private hear(pcm: ArrayBuffer): void {
    if (this.isOver || !pcm.byteLength) return
    this.events.onAudio?.(pcm)
    if (this.lost) return
    const bytes = this.waiting.reduce((sum, { byteLength }) => sum + byteLength, pcm.byteLength)
    if (bytes <= MOST_WAITING) this.waiting.push(pcm)
    this.flush()
  }

  /** Sends what waits, as fast as the connection takes it; after the last of it, the word that there is no more. */
  private flush(): void {
    clearTimeout(this.retry)
    if (!this.isReady || this.isOver) return
    const before = this.waiting.length
    while (this.waiting.length && this.connection.bufferedAmount() <= MOST_WAITING) this.connection.send(this.waiting.shift()!)
    if (this.finishing && this.waiting.length < before) this.awaitFinal()
    if (this.waiting.length) this.retry = setTimeout(() => this.flush(), RETRY_MS)
    else if (this.finishing && !this.recording && !this.isToldAll) {
      this.isToldAll = true
      this.tell({ event: 'asr.finish' })
    }
  }

  private awaitFinal(): void {
    clearTimeout(this.patience)
    this.patience = setTimeout(() => this.end(this.isReady ? 'over' : 'no connection'), PATIENCE_MS)
  }

  private tell(message: object): void {
    this.connection.send(JSON.stringify(message))
  }

  private lose(how: SpeechEnd): void {
    if (this.events.onAudio && this.recording && !this.finishing) this.lost ??= how
    else this.end(how)
  }

  private end(how: SpeechEnd, reason?: string): void {
    if (this.isOver) return
    this.isOver = true
    clearTimeout(this.retry)
    clearTimeout(this.patience)
    void this.recording?.stop()
    this.connection.close()
    this.events.onEnd(how, reason)
  }
}
