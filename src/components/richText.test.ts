import { expect, test } from 'vitest'
import { apiBaseUrl } from '@/core/config'
import { builtInAddress } from '@/platform/webPage'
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
  [
    encode('<img class="wide" src="/a.png?x=1&amp;y=2">'),
    `<img class="wide" src="${builtInAddress(`${apiBaseUrl}/a.png?x=1&amp;y=2`).href}">`,
  ],
  [encode('<a href="https://a.example">'), '<a href="https://a.example">'],
  [encode('<img src="//a.example/1.png">'), '<img src="http://a.example/1.png">'],
  [encode('<a href="mailto:a@a.example">'), '<a href="mailto:a@a.example">'],
])('%j', (content, html) => {
  expect(richHtml(content, true)).toBe(html)
})
