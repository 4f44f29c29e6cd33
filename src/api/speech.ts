import { speechServiceToken } from '@/core/config'
import { streamRequest } from '@/core/request'

/** Samples a second of a spoken text that is played while it comes. */
export const SPEECH_RATE = 16_000

const SERVICE_HEADERS: Record<string, string> = speechServiceToken ? { 'X-Internal-Token': speechServiceToken } : {}

/** A text as speech: as plain 16-bit samples, or as an MP3 file. */
const speak = (speech: object, signal: AbortSignal) =>
  streamRequest({ url: '/python/voice/tts', method: 'POST', data: speech, headers: SERVICE_HEADERS }, signal)

interface Speech {
  text: string
  voice: string
  speed: number
}
export const streamSpeech = ({ text, voice, speed }: Speech, signal: AbortSignal): Promise<ReadableStream<Uint8Array>> =>
  speak({ text, encoding: 'raw', sampleRate: SPEECH_RATE, voice, speed }, signal)

export const fetchSpeech = async ({ text, voice, speed }: Speech, signal: AbortSignal): Promise<Blob> =>
  new Response(await speak({ text, encoding: 'lame', voice, speed }, signal), {
    headers: { 'Content-Type': 'audio/mpeg' },
  }).blob()
