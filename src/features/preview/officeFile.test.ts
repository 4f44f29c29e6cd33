import { strToU8, zipSync } from 'fflate'
import { expect, test } from 'vitest'
import { inspectOfficeFile } from './officeFile'

const packed = (...names: string[]) => zipSync(Object.fromEntries(names.map(name => [name, strToU8('<a:t>')])), { level: 0 })

/** A file whose directory declares this size for its only part. */
function declaring(size: number) {
  const file = Buffer.from(packed('word/document.xml'))
  file.writeUInt32LE(size, file.indexOf('PK\x01\x02') + 24)
  return file
}
const oldContainer = (text: string) => Buffer.concat([Buffer.from('D0CF11E0', 'hex'), Buffer.from(text, 'utf16le')])

test.each([
  ['a whole file', packed('word/document.xml', 'word/media/a.png'), false],
  ['a small picture of the file itself', packed('word/document.xml', 'docProps/thumbnail.emf'), false],
  ['a chart', packed('word/charts/chart1.xml'), true],
  ['an organisation chart', packed('word/diagrams/data1.xml'), true],
  ['words in a box of a workbook', packed('xl/drawings/drawing1.xml'), true],
  ['a picture of one system', packed('word/media/a.EMF'), true],
  ['a password', oldContainer('EncryptedPackage'), '文件有密码，请用其他应用打开'],
  ['an old format', oldContainer('WordDocument'), '旧版格式，请用其他应用打开'],
  ['half a file', packed('word/document.xml').subarray(0, 40), '文件已损坏或不完整'],
  ['more than a phone can hold', declaring(400 * 1024 ** 2), '文件过大'],
])('finds %s', async (_, content, found) => {
  const inspected = inspectOfficeFile(new Blob([new Uint8Array(content)]), 'word')
  if (typeof found === 'string') await expect(inspected).rejects.toThrow(found)
  else expect(await inspected).toBe(found)
})
