import { expect, test } from 'vitest'
import { flattenTagSuggestions } from './careerAi'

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
