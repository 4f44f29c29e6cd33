import { pause } from '../pause'
import { beginRecording } from '../sound'
import program from './worklet.ts?script'

export { SAMPLE_RATE } from './pcm'
export { buildWavFile } from './wav'

export interface Recording {
  /** Ends it; resolves when its last chunk has been handed over. */
  stop(): Promise<void>
}

const LAST_CHUNK_MS = 500

interface Microphone {
  stream: MediaStream
  close(): void
}

async function openMicrophone(): Promise<Microphone | 'refused'> {
  const end = beginRecording()
  try {
    const stream = await navigator.mediaDevices.getUserMedia({
      audio: { channelCount: 1, echoCancellation: true, noiseSuppression: true },
    })
    return {
      stream,
      close() {
        for (const track of stream.getTracks()) track.stop()
        end()
      },
    }
  } catch (error) {
    end()
    if ((error as DOMException).name === 'NotAllowedError') return 'refused'
    // None is there, or another app has it: the browser's own words are for programmers.
    throw new Error('没有可用的麦克风')
  }
}

/** Has the phone ask whether the app may hear the user, unless it knows. Rejects where there is no microphone. */
export async function mayHear(): Promise<boolean> {
  const microphone = await openMicrophone()
  if (microphone === 'refused') return false
  microphone.close()
  return true
}

/**
 * Records the microphone and hands over the sound about ten times a second, as 16-bit samples of one channel at
 * `SAMPLE_RATE`. "refused" when the user or the phone does not allow it; rejects when the phone cannot record.
 */
export async function startRecording(onChunk: (pcm: ArrayBuffer) => void): Promise<Recording | 'refused'> {
  const microphone = await openMicrophone()
  if (microphone === 'refused') return microphone
  const context = new AudioContext()
  const release = async () => {
    microphone.close()
    await context.close()
  }
  try {
    // It has come with the composer: the first words don't wait for a file.
    const address = URL.createObjectURL(new Blob([program], { type: 'text/javascript' }))
    await context.audioWorklet.addModule(address)
    URL.revokeObjectURL(address)
    const recorder = new AudioWorkletNode(context, 'recorder')
    const ended = new Promise<void>(resolve => {
      recorder.port.onmessage = ({ data }: MessageEvent<ArrayBuffer | null>) => (data ? onChunk(data) : resolve())
    })
    context.createMediaStreamSource(microphone.stream).connect(recorder)
    await context.resume()
    let stopped: Promise<void> | undefined
    return {
      stop() {
        recorder.port.postMessage('stop')
        // A phone that has put the app to sleep does not answer.
        return (stopped ??= Promise.race([ended, pause(LAST_CHUNK_MS)]).then(release))
      },
    }
  } catch (error) {
    await release()
    throw error
  }
}
