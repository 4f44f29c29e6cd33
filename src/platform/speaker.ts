import { pause } from './pause'
import { playRecording, setAudioUse } from './sound'

/** How much sound is played in one piece, in seconds: short pieces cost work, long ones delay the first word. */
const PIECE = 0.25
/** A phone that lets nothing be heard now never says so. This is the time that others need to begin, in milliseconds. */
const START_MS = 1000

/** One for the whole app: iPhones let it speak by itself only once a touch has woken it. */
let speaker: AudioContext | undefined
let readers = 0

/** Call it while the user's press lasts, for all that is to be played later. True once sound can be heard. */
export function wakeSpeaker(sampleRate: number): Promise<boolean> {
  speaker ??= new AudioContext({ sampleRate })
  return speaker.resume().then(
    () => true,
    () => false,
  )
}

/**
 * Plays 16-bit samples of one channel without gaps while they arrive. True once something was heard, even if the rest never
 * came.
 */
export async function playSamples(
  samples: Promise<ReadableStream<Uint8Array>>,
  sampleRate: number,
  signal: AbortSignal,
): Promise<boolean> {
  setAudioUse('playback')
  const isOn = wakeSpeaker(sampleRate)
  const context = speaker!
  readers++
  const output = context.createGain()
  output.connect(context.destination)
  let [heardAt, isHeard] = [0, false]
  let isOver = Promise.resolve()

  function play(piece: Int16Array<ArrayBuffer>): void {
    const buffer = context.createBuffer(1, piece.length, sampleRate)
    buffer.copyToChannel(
      Float32Array.from(piece, sample => sample / 32_768),
      0,
    )
    const source = context.createBufferSource()
    source.buffer = buffer
    source.connect(output)
    isOver = new Promise(resolve => (source.onended = () => resolve()))
    heardAt = Math.max(heardAt, context.currentTime)
    source.start(heardAt)
    heardAt += buffer.duration
    isHeard = true
  }

  const isStopped = new Promise<void>(resolve => signal.addEventListener('abort', () => resolve(), { once: true }))
  let reader: ReadableStreamDefaultReader<Uint8Array> | undefined
  async function playAll(): Promise<void> {
    reader = (await samples).getReader()
    let waiting = new Uint8Array()
    for (let isLast = false; !isLast && !signal.aborted;) {
      const { done, value = new Uint8Array() } = await reader.read()
      isLast = done
      const bytes = new Uint8Array([...waiting, ...value])
      const isEnough = bytes.length >= PIECE * sampleRate * 2 || isLast
      // A sample may have come by half.
      const length = isEnough ? bytes.length - (bytes.length % 2) : 0
      if (length) play(new Int16Array(bytes.slice(0, length).buffer))
      waiting = bytes.slice(length)
    }
  }
  try {
    await Promise.race([playAll(), isStopped]).catch(() => undefined)
    if (!(await Promise.race([isOn, isStopped, pause(START_MS)]))) return false
    await Promise.race([isOver, isStopped])
    return isHeard
  } finally {
    void reader?.cancel().catch(() => undefined)
    output.disconnect()
    if (!--readers) {
      setAudioUse('auto')
      void context.suspend()
    }
  }
}

/** Plays a sound file to its end. */
export async function playFile(file: Blob, signal: AbortSignal): Promise<void> {
  const address = URL.createObjectURL(file)
  await new Promise<void>(resolve => {
    const stop = playRecording(address, () => resolve())
    signal.addEventListener('abort', () => {
      stop()
      resolve()
    })
  })
  URL.revokeObjectURL(address)
}
