import { expect, test } from 'vitest'
import { mergePushedImages, type PictureMessage } from './mergePushedImages'

test('pictures join the latest answer that can show them, each once', () => {
  const messages: PictureMessage[] = [
    { role: 'ai', content: 'old' },
    { role: 'ai', content: '![](in-the-text.png)', images: ['a.png'], conversationKeywords: ['铝'] },
    { role: 'ai', content: '', card: 'pptGenerating' },
    { role: 'ai', content: '', hideAiMessageShell: true },
    { role: 'user', content: '?' },
  ]
  expect(mergePushedImages(messages, ['a.png', 'b.png', 'b.png', 'in-the-text.png'], ['铝', '型材'])).toBe(1)
  expect(messages[1]).toMatchObject({ images: ['a.png', 'b.png'], conversationKeywords: ['铝', '型材'] })
  expect(mergePushedImages(messages.slice(2), ['c.png'])).toBe(-1)
})
