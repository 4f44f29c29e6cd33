import { createBus } from './bus'

/** Speech is heard although an iPhone's switch is on silent. Whatever records needs "auto". */
export function setAudioUse(type: 'auto' | 'playback'): void {
  const { audioSession } = navigator as Navigator & { audioSession?: { type: string } }
  if (audioSession) audioSession.type = type
}

const recordings = new Set<object>()
const begun = createBus<{ recording: void }>()
export const isRecording = (): boolean => !!recordings.size
/** Calls back when a recording begins: whatever plays has to stop. */
export const onRecording = (stop: () => void): (() => void) => begun.on('recording', stop)

/** Something is recorded from now on, until the answer is called. */
export function beginRecording(): () => void {
  const own = {}
  recordings.add(own)
  begun.emit('recording')
  setAudioUse('auto')
  return () => void recordings.delete(own)
}

/** Plays a short sound, where the phone allows it. Call the answer to end it. */
export function playSound(address: string, volume = 1): () => void {
  const sound = new Audio(address)
  sound.volume = volume
  void sound.play().catch(() => undefined)
  return () => sound.pause()
}

/** Plays a recording; `onEnd` hears when it is over, or that it could not be played. Call the answer to stop it unheard. */
export function playRecording(address: string, onEnd: (isPlayed: boolean) => void): () => void {
  const sound = new Audio(address)
  const stop = () => {
    sound.onended = sound.onerror = null
    sound.pause()
    forget()
  }
  const end = (isPlayed: boolean) => {
    stop()
    onEnd(isPlayed)
  }
  const forget = onRecording(() => end(true))
  sound.onended = () => end(true)
  sound.onerror = () => end(false)
  sound.play().catch(() => sound.onended && end(false))
  return stop
}
