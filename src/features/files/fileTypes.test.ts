import { expect, test } from 'vitest'
import { describeFileType, fileTypeOf, getFileExtension } from './fileTypes'

test.each([
  ['https://files.example.com/a/report.PDF?x=1#top', '', '.pdf'],
  // Only the last part of the path counts: neither the host nor a folder nor the query.
  ['https://files.example.com/fetch/abc', '合同.docx', '.docx'],
  ['https://files.example.com', '', ''],
  ['/v1.2/fetch/abc?file=x.png', '', ''],
  ['https://my.docs.example.com/photo.png', '', '.png'],
  ['abc123', 'C#教程.pdf', '.pdf'],
  ['%E5%90%88%E5%90%8C.docx', '', '.docx'],
  ['50%.xlsx', '', '.xlsx'],
  ['', '', ''],
])('the extension of %s named "%s" is "%s"', (address, name, extension) => {
  expect(getFileExtension(address, name)).toBe(extension)
})

test('a file is known by its extension alone', () => {
  expect(fileTypeOf('x.avif').kind).toBe('image')
  expect(fileTypeOf('a.pdf.zip').kind).toBe('other')
  expect(fileTypeOf('deck.PPTX')).toMatchObject({ kind: 'office', viewer: 'pptx' })
  expect(describeFileType('photo.JPEG').typeLabel).toBe('图片')
  expect(describeFileType('notes').typeLabel).toBe('DOC')
})
