import type { WebSocket } from 'ws'
import { fieldsOf, parseJson } from '@/core/answer'
import type { Family } from '../server'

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

export default { sockets: { '/ws/speech': listen } } satisfies Family
