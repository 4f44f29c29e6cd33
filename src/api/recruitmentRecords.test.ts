import { expect, test } from 'vitest'
import { jobNatureOf, jobPostOf, resumeOf } from './recruitmentRecords'

test.each([
  [{ jobNature: '0' }, 0],
  [{ jobNature: 1 }, 1],
  [{ jobNature: '2', jobType: '全职' }, 2],
  [{ jobType: '兼职' }, 1],
  [{}, 0],
])('%j is of nature %i', (row, nature) => expect(jobNatureOf(row)).toBe(nature))

test.each([
  ['the wanted job by its name', { postId: '采购经理', name: '韩嘉树' }, '采购经理'],
  ['a number is no name', { postId: '4711', name: '韩嘉树' }, '韩嘉树'],
  ['a name of its own comes first', { postName: '采购', postId: '采购经理' }, '采购'],
])('a résumé is titled: %s', (_, row, title) => expect(resumeOf(row).title).toBe(title))

test('a résumé may hold several files; what is told of one file goes with one alone', () => {
  const told = { resumeFileName: '简历.pdf', fileSize: '12 KB' }
  expect(resumeOf({ ...told, resumePath: '/a.pdf' }).files).toEqual([{ url: '/a.pdf', name: '简历.pdf', size: '12 KB' }])
  expect(resumeOf({ ...told, resumePath: '/a.pdf, /b.doc' }).files.map(({ url, name }) => url + name)).toEqual([
    '/a.pdf',
    '/b.doc',
  ])
})

test('what stands under several names is told once', () => {
  expect(resumeOf({ skillTags: ['旧'], skillTag: '冷链,调度' }).skills).toEqual(['冷链', '调度'])
  expect(resumeOf({ skillTags: ['冷链'], skillTag: '' }).skills).toEqual(['冷链'])
  expect(jobPostOf({ address: '杭州', region: '杭州', city: '杭州' }).place).toBe('杭州')
})

test('a dash says nothing', () => {
  const { salary, industry, duties } = jobPostOf({ salary: '—', industry: '-', skill: '－' })
  expect([salary, industry, duties]).toEqual(['', '', ''])
})
