import { fieldsOf, numberOf } from '@/core/answer'
import { storage } from '@/platform/storage'

/** How answers are read aloud. */
export interface VoiceSettings {
  voice: string
  speed: number
  version: 2
}

const KEY = 'quorvane_tts_voice_settings'
const VOICES = ['x6_lingxiaoxuan_pro', 'x6_lingfeiyi_pro']
const SPEEDS = [30, 50, 60, 70, 85, 100]
const DEFAULT_SPEED = 60

export function normalizeVoiceSettings(record: unknown): VoiceSettings {
  const { voice, speed, version } = fieldsOf(record)
  // Before version 2 the default was 70.
  const isOldDefault = version === undefined && numberOf(speed) === 70
  return {
    voice: VOICES.find(known => known === voice) ?? VOICES[0]!,
    speed: (!isOldDefault && SPEEDS.find(known => known === numberOf(speed))) || DEFAULT_SPEED,
    version: 2,
  }
}

export const readVoiceSettings = (): VoiceSettings => normalizeVoiceSettings(storage.get(KEY))
