/*
 * Checks how picture lists and status words are dug out of pushes that nest, wrap or garble them.
 */
import { expect, test } from 'vitest'
import { agentStatusText, pushImageList } from './agentVocabulary'

test('the pictures of a push, one by one or in groups', () => {
  // `flat` opens one level of grouping; blanks and the number 5 drop out.
  expect(pushImageList({ data: { images: [['a', ' b '], '', 5, 'c'] } })).toEqual(['a', 'b', 'c'])
  expect(pushImageList({ data: ['a'] })).toEqual([])
})

// In the fourth case only the unwrapped inner frame has type 49.
test.each<[unknown, string]>([
  [{ type: 49, data: { text: ' 正在检索 ' } }, '正在检索'],
  [{ type: 49, content: '正在检索' }, '正在检索'],
  [{ type: 49, data: { payload: { content: '正在检索' } } }, '正在检索'],
  [{ type: 3, data: JSON.stringify({ type: 49, data: JSON.stringify({ text: '正在检索' }) }) }, '正在检索'],
  [{ type: 49, data: 'no JSON' }, ''],
  [{ type: 50, data: { text: '欢迎' } }, ''],
  [null, ''],
])('the status in %j is "%s"', (frame, text) => expect(agentStatusText(frame)).toBe(text))
