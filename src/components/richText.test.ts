import { expect, test } from 'vitest'
import { richHtml } from './richText'

const encode = (text: string) => Buffer.from(text).toString('base64')

test.each([
  [encode('<p>铝型材</p>').replace(/(.{6})/, '$1\n'), '<p>铝型材</p>'],
  ['no base64 %%', ''],
  [Buffer.from([0xff, 0xfe]).toString('base64'), ''],
  [encode('<input type="checkbox" checked disabled>是<input disabled type=\'checkbox\'>否'), '☑ 是☐ 否'],
  [
    encode('<table border="1"><tr></tr></table>'),
    '<div class="table-scroll-container"><table border="1"><tr></tr></table></div>',
  ],
])('%j', (content, html) => {
  expect(richHtml(content, true)).toBe(html)
})
