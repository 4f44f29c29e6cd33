import { strToU8, zipSync } from 'fflate'
import { expect, test } from 'vitest'
import { pack, unpack } from './officeFile'

const TEXT = '合同'.repeat(30_000)
const file = () =>
  Buffer.from(zipSync({ 'word/document.xml': strToU8(TEXT), 'word/media/a.png': [new Uint8Array(9), { level: 0 }] }))

/** The same file, whose directory declares this size for the text or for the picture. */
function declaring(size: number, part: 'text' | 'picture') {
  const changed = file()
  const entry = changed[part === 'text' ? 'indexOf' : 'lastIndexOf']('PK\x01\x02')
  changed.writeUInt32LE(size, entry + 24)
  return changed
}
const manyParts = Buffer.from(zipSync(Object.fromEntries(Array.from({ length: 6000 }, (_, i) => [i, new Uint8Array()]))))
const oldContainer = (text: string) => Buffer.concat([Buffer.from('D0CF11E0', 'hex'), Buffer.from(text, 'utf16le')])

test('an office file is unpacked and packed again', async () => {
  const parts = await unpack(pack(await unpack(file())))
  expect(Object.keys(parts)).toEqual(['word/document.xml', 'word/media/a.png'])
  expect(new TextDecoder().decode(parts['word/document.xml'])).toBe(TEXT)
})

test.each([
  ['a password', oldContainer('EncryptedPackage'), /Password/],
  ['an old format', oldContainer('WordDocument'), /Old format/],
  ['half a file', file().subarray(0, 40), /invalid/],
  ['more than a phone can hold', declaring(400 * 1024 ** 2, 'picture'), /Too large/],
  ['more parts than anybody writes', manyParts, /Too large/],
  ['more than it says', declaring(5000, 'text'), /Larger/],
])('finds %s', async (_, content, fault) => {
  await expect(unpack(content)).rejects.toThrow(fault)
})
