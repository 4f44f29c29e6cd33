import { expect, test } from 'vitest'
import { COMMON_RECORDS, rebuildMessagesFromHistory } from './storedMessages'
import { emptyDraft, encodeUserMessage, parseUserMessage, partsOfDraft } from '@/features/conversation/userMessage'

const picture = 'https://a.example/a.png'
const file = { name: 'b.pdf', url: 'https://a.example/b.pdf' }

test.each([
  ['text with its quote and the kind of document', { label: '专业PPT', quote: '甲', text: '乙' }, '专业PPT\u001F甲\u001E乙'],
  ['attachments alone', { images: [picture], files: [file] }, `${picture},${file.url}`],
  ['all together', { text: '看这份', images: [picture], files: [file] }, `看这份,${picture},${file.url}`],
])('%s is read back as it was sent', (_, draft, text) => {
  expect(encodeUserMessage({ ...emptyDraft(), ...draft })).toBe(text)
  expect(parseUserMessage(text)).toEqual({ ...emptyDraft(), ...draft })
})

test('what the user types never counts as a quote or a label', () => {
  expect(parseUserMessage(encodeUserMessage({ ...emptyDraft(), text: '甲\u001E乙\u001F丙' })).text).toBe('甲乙丙')
  expect(parseUserMessage('别的\u001F甲')).toMatchObject({ label: '', text: '别的\u001F甲' })
})

test.each([
  ['看 https://a.example/b.pdf，和 https://a.example/b', '看，和 https://a.example/b', ['b.pdf']],
  ['https://a.example/b.PDF?x=1, https://a.example/b.pdf ，', undefined, ['b.PDF', 'b.pdf']],
  ['甲，， 乙  丙', '甲，， 乙  丙', undefined],
])('of "%s" the addresses of documents show as files', (text, words, names) => {
  const parts = partsOfDraft({ ...emptyDraft(), text })
  expect(parts.find(part => part.kind === 'text')?.text).toBe(words)
  expect(parts.find(part => part.kind === 'files')?.files.map(({ name }) => name)).toEqual(names)
})

test('stored records become messages, the beginning of a task before its card', () => {
  const fileTaskProgressVo = { id: 1, name: '计划书', status: 1 }
  const messages = rebuildMessagesFromHistory(
    [
      { role: 'USER', content: `看\u001E这份,${picture}` },
      { role: 'CUSTOM', fileTaskProgressVo },
      { role: 'AI', content: '好的，开始生成计划书文档' },
      { role: 'AI', type: '3', url: `${picture}, https://a.example/c.png` },
      { role: 'AI', type: 3, url: 'https://a.example/a.MOV?x=1' },
      { role: 'AI', type: 2, content: '推荐', careerRecommendationVos: [{ id: 1 }] },
      { role: 'AI', type: 22, data: '{}' },
      { role: 'AI', content: '早上好', messageSource: 'PROACTIVE', pushImage: { images: [picture] } },
    ],
    { ...COMMON_RECORDS, 22: () => [] },
  )
  const kinds = messages.map(({ role, parts, origin }) =>
    [role, ...parts.map(({ kind }) => kind), ...(origin ? [origin] : [])].join(' '),
  )
  expect(kinds).toEqual([
    'user pictures quote text',
    'ai answer',
    'ai task',
    'ai pictures',
    'ai video',
    'ai answer items',
    'ai answer pictures proactive',
  ])
})
