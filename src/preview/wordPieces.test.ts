import { expect, test } from 'vitest'
import { cutIntoPieces } from './wordPieces'

const paragraph = (text: string) => `<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`
const row = (text: string, merge = '') => `<w:tr><w:tc><w:tcPr>${merge}</w:tcPr>${paragraph(text)}</w:tc></w:tr>`
const section = (header: string) => `<w:sectPr><w:headerReference r:id="${header}"/></w:sectPr>`
const file = (body: string) => `<?xml version="1.0"?><w:document a=">"><w:body>${body}${section('last')}</w:body></w:document>`
const cut = (body: string) => [...cutIntoPieces(file(body), 1)]
const textsOf = (xml: string) => Array.from(xml.matchAll(/<w:t>(.*?)<\/w:t>/g), ([, text]) => text)

test('each piece is a whole document with the header of its place', () => {
  const first = `<w:p><w:pPr>${section('first')}</w:pPr></w:p>`
  const pieces = cut(`<w:sdt><w:sdtContent>${paragraph('一')}</w:sdtContent></w:sdt>${first}${paragraph('二')}`)
  expect(pieces.map(({ xml }) => textsOf(xml))).toEqual([['一'], [], ['二'], []])
  expect(pieces[0]!.xml).toBe(
    `<?xml version="1.0"?><w:document a=">"><w:body><w:sdt><w:sdtContent>${paragraph('一')}</w:sdtContent></w:sdt>${section('first')}</w:body></w:document>`,
  )
  expect(pieces[2]!.xml).toContain(section('last'))
})

test('a table is cut between its rows, but not through merged cells', () => {
  const rows = [row('一'), row('二', '<w:vMerge w:val="restart"/>'), row('三', '<w:vMerge/>'), row('四'), row('五')]
  const pieces = cut(`<w:tbl><w:tblGrid/>${rows.join('')}</w:tbl>`)
  expect(pieces.map(({ xml }) => textsOf(xml))).toEqual([['一'], ['二', '三'], ['四'], ['五'], []])
  expect(pieces.map(({ continuesTable }) => continuesTable)).toEqual([false, true, true, true, false])
  expect(pieces[3]!.xml).toContain('<w:body><w:tbl><w:tblGrid/><w:tr>')
})

test('cells that are merged over a very long table are cut, too', () => {
  const merged = row('一', '<w:vMerge/>')
  expect(cut(`<w:tbl>${merged.repeat(600_000 / merged.length)}</w:tbl>`).length).toBeGreaterThan(2)
})

test.each(['<w:p ', '<!--', '<![CDATA[', '<w:sectPr>', '<w:sectPr '])(
  'a small file may hold a million "%s" without an end, which take no time',
  start => {
    expect(cut(start.repeat(1_000_000))).toHaveLength(1)
  },
  5000,
)
