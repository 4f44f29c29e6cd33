import { expect, test } from 'vitest'
import { withQuery } from './shareLink'

test.each([
  ['https://a.cn/h5/#/details/x', { id: '7', from: 'share' }, 'https://a.cn/h5/#/details/x?id=7&from=share'],
  ['https://a.cn/h5/#/details/x?a=1', { id: '7' }, 'https://a.cn/h5/#/details/x?a=1&id=7'],
  ['https://a.cn/?a=1#top', { b: '2' }, 'https://a.cn/?a=1&b=2#top'],
  ['https://a.cn/?a=1#/x', { b: '2' }, 'https://a.cn/?a=1#/x?b=2'],
  ['https://a.cn/', { id: '', from: '分享&' }, 'https://a.cn/?from=%E5%88%86%E4%BA%AB%26'],
  ['https://a.cn/', {}, 'https://a.cn/'],
])('%s with %o', (address, params, link) => {
  expect(withQuery(address, params)).toBe(link)
})
