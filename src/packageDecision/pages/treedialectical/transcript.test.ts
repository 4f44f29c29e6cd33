import { expect, test } from 'vitest'
import { readTranscript } from './transcript'

test('a transcript gives back who said what, in paragraphs', () => {
  const messages = readTranscript('用户: 投不投？\n\nAI: 先看两点：\n\n成本: 260 万\n\n用户: 好')
  expect(messages).toMatchObject([
    { role: 'user', parts: [{ text: '投不投？' }] },
    { role: 'ai', parts: [{ resultContent: '先看两点：\n\n成本: 260 万' }] },
    { role: 'user', parts: [{ text: '好' }] },
  ])
  expect(readTranscript('')).toEqual([])
})
