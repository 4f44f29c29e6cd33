import { pause } from '../pause'
import { setAudioUse } from '../sound'

export { SAMPLE_RATE } from './pcm'
export { buildWavFile } from './wav'

export interface Recording {
  /** Ends it; resolves when its last chunk has been handed over. */
  stop(): Promise<void>
}

const LAST_CHUNK_MS = 500
async function openMicrophone(): Promise<MediaStream | 'refused'> {
  try {
    return await navigator.mediaDevices.getUserMedia({
      audio: { channelCount: 1, echoCancellation: true, noiseSuppression: true },
    })
  } catch (error) {
    if ((error as DOMException).name === 'NotAllowedError') return 'refused'
    throw error
  }
}

function closeMicrophone(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop()
}

/** Has the phone ask whether the app may hear the user, unless it knows. Rejects where there is no microphone. */
export async function mayHear(): Promise<boolean> {
  const stream = await openMicrophone()
  if (stream !== 'refused') closeMicrophone(stream)
  return stream !== 'refused'
}

/**
 * Records the microphone and hands over the sound about ten times a second, as 16-bit samples of one channel at
 * `SAMPLE_RATE`. "refused" when the user or the phone does not allow it; rejects when the phone cannot record.
 */
export async function startRecording(onChunk: (pcm: ArrayBuffer) => void): Promise<Recording | 'refused'> {
  setAudioUse('auto')
  const stream = await openMicrophone()
  if (stream === 'refused') return stream
  const context = new AudioContext()
  const release = async () => {
    closeMicrophone(stream)
    await context.close()
  }
  try {
    const { default: program } = await import('./worklet.ts?script')
    const address = URL.createObjectURL(new Blob([program], { type: 'text/javascript' }))
    await context.audioWorklet.addModule(address)
    URL.revokeObjectURL(address)
    const recorder = new AudioWorkletNode(context, 'recorder')
    const ended = new Promise<void>(resolve => {
      recorder.port.onmessage = ({ data }: MessageEvent<ArrayBuffer | null>) => (data ? onChunk(data) : resolve())
    })
    context.createMediaStreamSource(stream).connect(recorder)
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
