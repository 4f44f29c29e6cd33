import { fieldsOf, numberOf, textOf } from '@/core/answer'
import { storage } from '@/platform/storage'

/** How answers are read aloud. */
interface VoiceSettings {
  voice: string
  speed: number
  version: 2
}

const KEY = 'quorvane_tts_voice_settings'
export const TTS_VOICES = [
  { value: 'x6_lingxiaoxuan_pro', label: '聆小璇（女）' },
  { value: 'x6_lingfeiyi_pro', label: '聆飞逸（男）' },
]
export const TTS_SPEEDS = [
  { value: 30, label: '慢速' },
  { value: 50, label: '较慢' },
  { value: 60, label: '正常' },
  { value: 70, label: '稍快' },
  { value: 85, label: '较快' },
  { value: 100, label: '快速' },
]
const DEFAULT_SPEED = 60

/** The value, when it is one of the options. */
const known = <T>(options: readonly { value: T }[], value: unknown): T | undefined =>
  options.find(option => option.value === value)?.value

export function normalizeVoiceSettings(record: unknown): VoiceSettings {
  const { voice, speed, version } = fieldsOf(record)
  // Before version 2 the default was 70.
  const isOldDefault = !textOf(version) && numberOf(speed) === 70
  return {
    voice: known(TTS_VOICES, voice) ?? TTS_VOICES[0]!.value,
    speed: (!isOldDefault && known(TTS_SPEEDS, numberOf(speed))) || DEFAULT_SPEED,
    version: 2,
  }
}

export const readVoiceSettings = (): VoiceSettings => normalizeVoiceSettings(storage.get(KEY))

/** Answers what is read from now on. */
export function saveVoiceSettings(settings: VoiceSettings): VoiceSettings {
  const saved = normalizeVoiceSettings(settings)
  storage.set(KEY, saved)
  return saved
}
