import { expect, test } from 'vitest'
import { employmentStatusText, resumeFileFacts, resumeFileName } from './resumeText'

const resume = { url: '', name: '', type: '', size: 0, createTime: '' }

test.each([
  [{ url: 'https://files.example/a/%E7%AE%80%E5%8E%86.docx?sign=1.2', size: 1536 }, '', '简历.docx', ['DOCX', '1.5 KB']],
  [
    { url: '/a/cv', name: '林知夏.pdf', type: 'pdf', size: 1048576 },
    '2026-12-30 10:00:00',
    '林知夏.pdf',
    ['PDF', '1 MB', '2026-12-30 上传'],
  ],
  [{ createTime: '2026-12-01 09:00:00' }, '', '个人简历.pdf', ['PDF', '2026-12-01 上传']],
])('a résumé %j is told by its name, kind, size and day', (given, sentAt, name, facts) => {
  expect(resumeFileName({ ...resume, ...given })).toBe(name)
  expect(resumeFileFacts({ ...resume, ...given }, sentAt)).toEqual(facts)
})

test('a status without a name is shown as it is', () => {
  expect(['not_looking', 'on_leave', ''].map(employmentStatusText)).toEqual(['在职-暂不考虑换工作', 'on_leave', '未设置'])
})
