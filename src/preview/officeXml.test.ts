import { expect, test } from 'vitest'
import { parseXml } from './officeXml'

test('a text that would keep a phone busy for minutes is refused', () => {
  const paragraphs = (count: number) => `<w>${'<p/>'.repeat(count)}</w>`
  expect(parseXml(paragraphs(3)).querySelectorAll('p')).toHaveLength(3)
  expect(() => parseXml(paragraphs(500_000))).toThrow('Too large')
  expect(() => parseXml(`<w>${' '.repeat(20_000_000)}</w>`)).toThrow('Too large')
})
