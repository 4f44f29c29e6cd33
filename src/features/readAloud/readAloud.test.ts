import { effectScope } from 'vue'
import { expect, test, vi } from 'vitest'
import type { Message } from '@/features/conversation/types'
import { beginRecording } from '@/platform/sound'
import { storage } from '@/platform/storage'
import { cleanTextForSpeech } from './cleanTextForSpeech'
import { useReadAloud } from './useReadAloud'
import { readVoiceSettings } from './voiceSettings'

test.each([
  ['## 结论\n\n- **先做**样板，增长 -5%\n* 再扩张', '结论\n先做样板，增长 -5%\n再扩张'],
  ['年化 4.2%<sup>2</sup>，面积 3m<sup>2</sup>', '年化 4.2%，面积 3m2'],
  ['| 场景 | 回本 |\n| --- | --- |\n| 园区 | 4 年 |', '场景，回本\n园区，4 年'],
  ['| 21.6<br>18.2 |\n<td>5</td><td>7</td>', '21.6 18.2\n5 7'],
  ['看代码：\n```ts\nconst a = 1\n```\n以上。', '看代码：\n以上。'],
  ['看代码：\n~~~\n没有写完\n', '看代码：'],
  ['const a = sum(b);\n你好，世界', '你好，世界'],
  [
    'From 2025 on, prices will rise.\n- 报价\n    - 说<b>明</b>  白\nROI = 12%',
    'From 2025 on, prices will rise.\n报价\n说明 白\nROI = 12%',
  ],
  ['毛利<30%的不做，>50%的优先', '毛利30%的不做，50%的优先'],
  ['```py\nprint(1)\n```', ''],
])('%j is read as %j', (text, spoken) => {
  expect(cleanTextForSpeech(text)).toBe(spoken)
})

test.each([
  [undefined, 'x6_lingxiaoxuan_pro', 60],
  ['{', 'x6_lingxiaoxuan_pro', 60],
  [{ voice: 'x6_lingfeiyi_pro', speed: 70 }, 'x6_lingfeiyi_pro', 60],
  [{ voice: 'X6_LINGFEIYI_PRO', speed: 70, version: 1 }, 'x6_lingxiaoxuan_pro', 70],
  [{ speed: '100' }, 'x6_lingxiaoxuan_pro', 100],
  [{ speed: 65 }, 'x6_lingxiaoxuan_pro', 60],
])('the voice of %j', (stored, voice, speed) => {
  storage.set('quorvane_tts_voice_settings', stored)
  expect(readVoiceSettings()).toEqual({ voice, speed, version: 2 })
})

vi.mock('@/platform/speaker', () => ({ playSamples: () => new Promise(() => {}) }))
vi.mock('@/api/speech')

test('an answer is read while its page is open and nobody speaks', () => {
  const page = effectScope()
  const speaker = page.run(() => useReadAloud(() => true))!
  const answer = (id: string) => ({ id, role: 'ai', parts: [{ kind: 'text', text: '先做样板' }] }) as unknown as Message
  speaker.onEnd(answer('first'))
  expect(speaker.readId).toBe('first')

  const endRecording = beginRecording()
  expect(speaker.readId).toBe('')
  speaker.onEnd(answer('second'))
  expect(speaker.readId).toBe('')
  endRecording()
  speaker.onEnd(answer('third'))
  expect(speaker.readId).toBe('third')

  page.stop()
  speaker.onEnd(answer('fourth'))
  expect(speaker.readId).toBe('')
})
