import { Readable } from 'node:stream'
import type { WebSocket } from 'ws'
import { fieldsOf, parseJson } from '@/core/answer'
import { Hono } from 'hono'
import { pause } from '@/platform/pause'
import { refuse, type Env, type Family } from '../server'
import { findFile } from './storage'

/** What everybody says, as far as they speak. */
const SENTENCE = '帮我分析一下华东工商业储能市场的趋势，重点看园区和充电站'
/** A fifth of a second of 16-bit samples at 16 kHz. */
const BYTES_PER_CHARACTER = 6400

function listen(socket: WebSocket): void {
  const say = (event: string, more: object = {}) => socket.send(JSON.stringify({ event, ...more }))
  let bytes = 0
  let isStarted = false
  const heard = () => SENTENCE.slice(0, Math.floor(bytes / BYTES_PER_CHARACTER))

  socket.on('message', (data: Buffer, isAudio) => {
    if (isAudio) {
      if (!isStarted || data.length % 2) return say('asr.error', { message: '音频格式有误' })
      const before = heard()
      bytes += data.length
      if (heard() !== before) say('asr.partial', { raw: { result: { text: heard() } } })
      return
    }
    const { event, sampleRate, format, channels } = fieldsOf(parseJson(String(data)))
    if (event === 'asr.start') {
      isStarted = sampleRate === 16_000 && format === 'pcm' && channels === 1
      if (isStarted) say('asr.ready')
      else say('asr.error', { message: '不支持的音频格式' })
    }
    if (event === 'asr.finish') {
      const text = heard() && `${heard()}。`
      say('asr.final', { raw: { result: { text } } })
      say('asr.completed', { result: { text } })
      say('asr.stats', { seconds: bytes / 32_000 })
      say('asr.closed')
      socket.close(1000)
    }
  })
}

const RATE = 16_000

/** Hums a text, a tone for each character, and hardly faster than it is heard. */
async function* hum(text: string, speed: number): AsyncGenerator<Uint8Array> {
  const length = Math.round((RATE * 12) / speed)
  for (const character of text) {
    const isTone = /[\p{L}\p{N}]/u.test(character)
    const pitch = 180 + (character.codePointAt(0)! % 12) * 12
    const samples = Int16Array.from({ length }, (_, i) =>
      isTone ? Math.sin((2 * Math.PI * pitch * i) / RATE) * Math.sin((Math.PI * i) / length) * 6000 : 0,
    )
    yield new Uint8Array(samples.buffer)
    await pause((500 * length) / RATE)
  }
}

export default {
  signedIn: new Hono<Env>().post('/python/voice/tts', async c => {
    const { text, encoding, speed } = await c.req.json()
    if (!text) return c.json(refuse('没有可以朗读的文字'), 400)
    if (encoding === 'lame') return c.body(findFile('voice-reply.mp3')!.bytes, 200, { 'Content-Type': 'audio/mpeg' })
    return c.body(Readable.toWeb(Readable.from(hum(text, speed))) as ReadableStream, 200, { 'Content-Type': 'audio/L16' })
  }),
  sockets: { '/ws/speech': listen },
} satisfies Family
