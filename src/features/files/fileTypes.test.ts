import { expect, test } from 'vitest'
import { describeFileType, fileTypeOf, fullFileName, getFileExtension } from './fileTypes'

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
  expect(describeFileType('合影', { kind: 'image', label: 'IMAGE' })).toEqual(describeFileType('合影.png'))
  expect(describeFileType('讲解.mp4', { kind: 'mp4', label: 'MP4' }).typeLabel).toBe('视频')
  expect(describeFileType('报价 3.5 版', { kind: 'xls' }).typeLabel).toBe('XLS')
})

test.each([
  ['Q1/Q2: 计划', 'Q1/Q2: 计划.pdf'],
  ['../../报价.pdf', '报价.pdf'],
  ['C:\\报价\\一.PDF', '一.PDF'],
  ['', 'a.pdf'],
])('a file named %j goes to other apps as %s', (name, full) => {
  expect(fullFileName('https://files.example.com/a.pdf', name)).toBe(full)
})
