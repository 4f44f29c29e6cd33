import { PcmEncoder, SAMPLE_RATE } from './pcm'

/** What the audio thread offers; the DOM's types leave it out. */
declare const sampleRate: number
declare function registerProcessor(name: string, processor: unknown): void
declare class AudioWorkletProcessor {
  readonly port: MessagePort
}

/** A tenth of a second. */
const CHUNK_SAMPLES = SAMPLE_RATE / 10

/** Sends the recording in chunks; asked to stop, it sends what is left and then null. */
class Recorder extends AudioWorkletProcessor {
  private readonly encoder = new PcmEncoder(sampleRate / SAMPLE_RATE)
  private chunk: number[] = []
  private isStopped = false

  constructor() {
    super()
    this.port.onmessage = () => {
      this.send()
      this.port.postMessage(null)
      this.isStopped = true
    }
  }

  process([microphone]: Float32Array[][]): boolean {
    if (this.isStopped) return false
    for (const sample of this.encoder.encode(microphone?.[0] ?? [])) {
      if (this.chunk.push(sample) === CHUNK_SAMPLES) this.send()
    }
    return true
  }

  private send(): void {
    const { buffer } = Int16Array.from(this.chunk)
    this.port.postMessage(buffer, [buffer])
    this.chunk = []
  }
}

registerProcessor('recorder', Recorder)
