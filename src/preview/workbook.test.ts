import { SSF, utils, write, type WorkSheet } from '@e965/xlsx'
import { strToU8, unzipSync, zipSync } from 'fflate'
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

test.each(['xlsx', 'biff8'] as const)('formats without a text of their own are those of China in %s', async bookType => {
  const sheet = utils.aoa_to_sheet([[46087.5, 46087.5, 2.675, 2.675]])
  for (const [key, format] of Object.entries({ A1: 'm/d/yy', B1: 'm/d/yy h:mm', C1: '0.00' })) sheet[key].z = format
  // What was read before has changed it for the writer, too.
  SSF.load('m/d/yy h:mm', 22)
  const file = write(utils.book_new(sheet), { type: 'array', bookType }) as ArrayBuffer
  const { book } = await readWorkbook(new Uint8Array(file))
  expect(textsOf(visiblePart(book.Sheets.Sheet1!))).toEqual(['2026/3/6', '2026/3/6 12:00', '2.68', '2.675'])
})

test.each([
  ['GBK', Buffer.from('d0d5c3fb2cbdf0b6ee', 'hex')],
  ['UTF-8', Buffer.from('姓名,金额')],
  ['a web page', Buffer.from('<html><table><tr><td>姓名</td><td>金额</td></tr></table></html>')],
])('a list saved as a workbook in %s is read', async (_, content) => {
  const { Sheets } = (await readWorkbook(new Uint8Array(content))).book
  expect(textsOf(Sheets.Sheet1!)).toEqual(['姓名', '金额'])
})

test('a list shows its numbers and dates as they are written', async () => {
  const { book } = await readWorkbook(new Uint8Array(Buffer.from('007,2024-01-05 10:30,6222021234567890123,="0081"')))
  expect(textsOf(visiblePart(book.Sheets.Sheet1!))).toEqual(['007', '2024-01-05 10:30', '6222021234567890123', '0081'])
})

const BOOK_2003 =
  '<?xml version="1.0"?><Workbook xmlns:ss="urn:schemas-microsoft-com:office:spreadsheet"><Worksheet ss:Name="A"><Table>'
const CELL_2003 = '<Data ss:Type="String">铝</Data></Cell></Row></Table></Worksheet></Workbook>'

test.each([
  ['Currency', '<Data ss:Type="Number">-46027.35</Data>', '¥-46,027.35'],
  ['Short Date', '<Data ss:Type="DateTime">2026-01-05T00:00:00.000</Data>', '2026/1/5'],
  ['Long Date', '<Data ss:Type="DateTime">2026-01-05T00:00:00.000</Data>', '2026年1月5日'],
  ['General Date', '<Data ss:Type="DateTime">2026-01-05T09:30:00.000</Data>', '2026/1/5 9:30'],
  ['0.0&quot;万元&quot;', '<Data ss:Type="Number">12.34</Data>', '12.3万元'],
])('the format %s of a workbook of 2003 is that of China', async (format, data, text) => {
  const styles = `<Styles><Style ss:ID="s1"><NumberFormat ss:Format="${format}"/></Style></Styles><Worksheet`
  const cell = `<Row><Cell ss:StyleID="s1">${data}</Cell></Row></Table></Worksheet></Workbook>`
  const { book } = await readWorkbook(new Uint8Array(Buffer.from(BOOK_2003.replace('<Worksheet', styles) + cell)))
  expect(textsOf(visiblePart(book.Sheets.A!))).toEqual([text])
})

test.each([
  ['columns', '<cols><col min="2" max="2000000000" hidden="1"/></cols>', ''],
  ['links', '', '<hyperlinks><hyperlink ref="A1:XFD1048576" location="A1"/></hyperlinks>'],
  ['rows', '', '', '<row r="2000000000" hidden="1"/>'],
])('a workbook that names billions of %s is read at once', async (_, before, behind, rows = '') => {
  const parts = unzipSync(new Uint8Array(write(utils.book_new(utils.aoa_to_sheet([['铝']])), { type: 'array' })))
  const cell = '<row r="1"><c r="A1" t="str"><v>铝</v></c></row>'
  parts['xl/worksheets/sheet1.xml'] = strToU8(`<worksheet>${before}<sheetData>${cell}${rows}</sheetData>${behind}</worksheet>`)
  const { book } = await readWorkbook(zipSync(parts))
  expect(textsOf(visiblePart(book.Sheets.Sheet1!))).toEqual(['铝'])
})

test('a small file of millions of empty cells is refused', async () => {
  const file = zipSync({ 'xl/worksheets/sheet1.xml': strToU8('<c/>'.repeat(6_000_000)) })
  await expect(readWorkbook(file)).rejects.toThrow('Too large')
})

test.each([
  ['columns', '<Column ss:Span="2000000000"/><Row><Cell>'],
  ['joined cells', '<Row><Cell ss:MergeAcross="2000000000" ss:MergeDown="2000000000">'],
])('a workbook of 2003 that names billions of %s is read at once', async (_, table) => {
  const { book } = await readWorkbook(new Uint8Array(Buffer.from(BOOK_2003 + table + CELL_2003)))
  expect(textsOf(visiblePart(book.Sheets.A!))).toEqual(['铝'])
})

test.each([
  ['a list', 0x31],
  ['a workbook of the format before 2007', 0xd0],
])('%s that would take all memory is refused', async (_, start) => {
  const content = new Uint8Array(50 * 1024 ** 2).fill(0x31)
  content[0] = start
  await expect(readWorkbook(content)).rejects.toThrow('Too large')
})
