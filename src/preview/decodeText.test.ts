import { expect, test } from 'vitest'
import { decodeText } from './decodeText'

test.each([
  ['UTF-8', Buffer.from('报价 ¥128'), '报价 ¥128'],
  ['UTF-8 that holds a replacement character itself', Buffer.from('报\uFFFD价'), '报\uFFFD价'],
  ['GBK', Buffer.from([0xb1, 0xa8, 0xbc, 0xdb]), '报价'],
  ['UTF-16', Buffer.from('\uFEFF报价', 'utf16le'), '报价'],
  ['UTF-16, the other way round', Buffer.from('\uFEFF报价', 'utf16le').swap16(), '报价'],
  ['nothing', Buffer.alloc(0), ''],
])('reads %s', (_, bytes, text) => {
  expect(decodeText(new Uint8Array(bytes).buffer)).toBe(text)
})
