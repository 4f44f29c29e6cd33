import { utils, write, type WorkSheet } from '@e965/xlsx'
import { expect, test } from 'vitest'
import { readWorkbook, visiblePart } from './workbook'

const textsOf = (sheet: WorkSheet) => Object.entries(sheet).flatMap(([key, cell]) => (key.startsWith('!') ? [] : [cell.w]))

test('merged cells close over the rows and columns that their author has hidden', () => {
  const sheet = utils.aoa_to_sheet([
    ['6063', '成本', 'A'],
    [null, '成本', 'B'],
    ['合计', '两列', null],
  ])
  sheet['!rows'] = [{}, { hidden: true }]
  sheet['!cols'] = [{}, { hidden: true }]
  sheet['!merges'] = ['A1:A2', 'B3:C3', 'B1:B2'].map(utils.decode_range)
  const part = visiblePart(sheet)
  expect(part['!merges']!.map(utils.encode_range)).toEqual(['A1', 'B2'])
  expect(['A1', 'B1', 'A2', 'B2', 'C1'].map(key => part[key]?.v)).toEqual(['6063', 'A', '合计', '两列', undefined])
})

test('a sum that nobody has counted yet shows how it is counted', () => {
  expect(visiblePart({ A1: { t: 'z', f: 'SUM(B1:B9)' } }).A1.v).toBe('=SUM(B1:B9)')
})

test('dates read as in a Chinese office program', async () => {
  const sheet = utils.aoa_to_sheet([[46087.5, 46087.5]])
  sheet.A1.z = 'm/d/yy'
  sheet.B1.z = 'm/d/yy h:mm'
  const file = write(utils.book_new(sheet), { type: 'array' }) as ArrayBuffer
  expect(textsOf((await readWorkbook(new Uint8Array(file))).book.Sheets.Sheet1!)).toEqual(['2026/3/6', '2026/3/6 12:00'])
})

test.each([
  ['money that is stored a trace too low', '#,##0.00', 2.675, '2.68'],
  ['money without quotes', '_ ¥* #,##0.00_ ', 1234.565, ' ¥1,234.57 '],
  ['a date without quotes', 'yyyy年m月d日', 45291, '2023年12月31日'],
  ['a date', 'm/d/yy', 46087, '2026/3/6'],
  ['a plain number', 'General', 2.675, '2.675'],
])('%s reads as in an office program', async (_, format, value, text) => {
  const sheet = utils.aoa_to_sheet([[value]])
  sheet.A1.z = format
  const { book } = await readWorkbook(new Uint8Array(write(utils.book_new(sheet), { type: 'array' }) as ArrayBuffer))
  expect(textsOf(visiblePart(book.Sheets.Sheet1!))).toEqual([text])
})

test.each([
  ['GBK', Buffer.from('d0d5c3fb2cbdf0b6ee', 'hex')],
  ['UTF-8', Buffer.from('姓名,金额')],
  ['a web page', Buffer.from('<html><table><tr><td>姓名</td><td>金额</td></tr></table></html>')],
])('a list saved as a workbook in %s is read', async (_, content) => {
  const { Sheets } = (await readWorkbook(new Uint8Array(content))).book
  expect(textsOf(Sheets.Sheet1!)).toEqual(['姓名', '金额'])
})

test.each([
  ['a list', 0x31],
  ['a workbook of the format before 2007', 0xd0],
])('%s that would take all memory is refused', async (_, start) => {
  const content = new Uint8Array(50 * 1024 ** 2).fill(0x31)
  content[0] = start
  await expect(readWorkbook(content)).rejects.toThrow('Too large')
})
