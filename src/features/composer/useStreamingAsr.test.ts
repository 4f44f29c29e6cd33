import { effectScope } from 'vue'
import { expect, test, vi } from 'vitest'
import { shownToast } from '@/platform/feedback'
import type { SpeechEnd, SpeechEvents } from '@/realtime/speechInput'
import { useStreamingAsr } from './useStreamingAsr'

let events: SpeechEvents
vi.mock('@/realtime/speechInput', () => ({
  SpeechInput: class {
    constructor(_: string, given: SpeechEvents) {
      events = given
    }
    finish() {}
    cancel() {}
  },
}))
vi.mock('@/core/config', async original => ({ ...(await original<object>()), speechSocketUrl: 'wss://speech.example' }))
vi.mock('@/platform/pages', async original => ({
  ...(await original<object>()),
  onPageHide: (run: () => void) => (hidePage = run),
}))
let hidePage = () => {}

test.each<[end: SpeechEnd, heard: string, hasStopped: boolean, text: string, word: string]>([
  ['over', '帮我分析', true, '帮我分析', '识别完成'],
  ['over', '', true, '', '没有识别到内容'],
  ['too short', '', true, '', '说话时间太短'],
  // Half a sentence is no message.
  ['no connection', '帮我', false, '', '识别连接异常'],
])('%s after “%s”', async (end, heard, hasStopped, text, word) => {
  const asr = effectScope().run(() => useStreamingAsr())!
  asr.startASR()
  events.onText?.(heard)
  const outcome = hasStopped && asr.stopASR()
  events.onEnd(end)
  expect(await (outcome || asr.stopASR())).toBe(text)
  expect(shownToast.value?.text).toBe(word)
  expect(asr.recognizedText).toBe(heard)
})

test('what was understood before the page was left stays, and nothing more comes', () => {
  const asr = effectScope().run(() => useStreamingAsr())!
  asr.startASR()
  events.onText?.('帮我分析')
  hidePage()
  expect([asr.isRecording, asr.recognizedText]).toEqual([false, '帮我分析'])
})
