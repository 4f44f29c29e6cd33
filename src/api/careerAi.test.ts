import { expect, test, vi } from 'vitest'
import { httpPost } from '@/core/request'
import { flattenTagSuggestions, polishCareerIntroduction } from './careerAi'

vi.mock('@/core/request', () => ({ httpPost: vi.fn(async () => ({ data: '更好的简介。' })) }))

test('no word of a long introduction is lost when the AI writes it better', async () => {
  expect(await polishCareerIntroduction('长'.repeat(4000) + '结尾')).toBe('更好的简介。结尾')
  expect(vi.mocked(httpPost).mock.lastCall![1]).toEqual({ content: '长'.repeat(4000) })
})

test.each([
  [
    [['融资', '合作'], ['融资']],
    ['融资', '合作'],
  ],
  [{ a: ['A', ['B']], b: ' C ' }, ['A', 'B', 'C']],
  ['现货', ['现货']],
  [[null, '', 5], ['5']],
  [null, []],
])('suggested tags in %j are %j', (data, tags) => expect(flattenTagSuggestions(data)).toEqual(tags))
