import { expect, test } from 'vitest'
import { formatSpecPrice, parseSpecList } from './specs'

test.each([
  ['9999', '¥9999'],
  ['15000', '¥1.5万'],
  ['123456789', '¥1.2346亿'],
  ['0', '¥0'],
  ['12.50', '¥12.5'],
  ['面议', '面议'],
  ['', ''],
])('price %j', (price, shown) => {
  expect(formatSpecPrice(price)).toBe(shown)
})

test.each([['{}'], ['x'], [undefined]])('no forms in %j', model => {
  expect(parseSpecList(model)).toEqual([])
})
test('forms of a product, with what they lack', () => {
  const row = { imgPath: '', spec: 'A', price: '3' }
  expect(parseSpecList([{ spec: 'A', price: 3 }, null])).toEqual([row, { imgPath: '', spec: '', price: '' }])
})
