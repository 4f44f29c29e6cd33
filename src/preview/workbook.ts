import { read, SSF, utils, type CellAddress, type CellObject, type RowInfo, type WorkBook, type WorkSheet } from '@e965/xlsx'
import { strFromU8, strToU8 } from 'fflate'
import { getFormatFromId } from 'numfmt'
import { decodeText } from './decodeText'
import { numberText } from './numberText'
import { MOST_TEXT, pack, unpack, type Parts } from './officeFile'
import { countTags } from './officeXml'

const LONGEST_TEXT = 2000
/** Real cells are longer: no workbook that may be unpacked has so many. Empty ones would take all memory. */
const MOST_TAGS = 5_000_000
const MOST_ROWS = 2 ** 20
const MOST_COLUMNS = 2 ** 14

/** Dates and times that a workbook names by number alone, as every Chinese office program shows them. */
const USUAL_DATES = /* sent */ {
  'yyyy"年"m"月"': [27, 36, 50, 52, 57],
  'm"月"d"日"': [28, 29, 51, 53, 54, 58],
  'yyyy"年"m"月"d"日"': [31],
  'mm:ss.0': [47],
  'h"时"mm"分"': [32],
  'h"时"mm"分"ss"秒"': [33],
  '上午/下午h"时"mm"分"': [34, 55],
  '上午/下午h"时"mm"分"ss"秒"': [35, 56],
}
/** The other ones that differ from country to country, such as money. */
const USUAL_OTHERS = [5, 6, 7, 8, 22, 37, 38, 39, 40, 41, 42, 43, 44]
const USUAL_FORMATS = [
  ...Object.entries(USUAL_DATES).flatMap(([format, ids]) => ids.map(id => ({ id, format }))),
  ...USUAL_OTHERS.map(id => ({ id, format: getFormatFromId(id, 'zh-CN')! })),
]
/** Workbooks of 2003 call some of them by a name. */
const BY_NAME: Readonly<Record<string, string>> = /* sent */ {
  Currency: '¥#,##0.00;¥-#,##0.00',
  'General Date': 'yyyy/m/d h:mm',
  'Long Date': 'yyyy年m月d日',
  'Short Date': 'yyyy/m/d',
}
const withoutNames = (xml: string) => xml.replace(/(?<=\bFormat=")[A-Z][\w ]+(?=")/g, name => BY_NAME[name] ?? name)

const namedFormats = USUAL_FORMATS.map(
  ({ id, format }) => `<numFmt numFmtId="${id}" formatCode="${format.replaceAll('"', '&quot;')}"/>`,
).join('')

/** No office program takes one so long, and what it says would stand in each cell. */
const TOO_LONG = /formatCode="[^"]{2000,}"/g

/** Those that the workbook names itself follow, and hold. */
function withFormats(styles: string): string {
  const list = /<(?:\w+:)?numFmts[^<>/]*>/
  styles = styles.replace(TOO_LONG, 'formatCode="General"')
  return list.test(styles)
    ? styles.replace(list, `$&${namedFormats}`)
    : styles.replace(/<(?:\w+:)?styleSheet[^<>]*>/, `$&<numFmts>${namedFormats}</numFmts>`)
}

/** Lists that other programs write are often plain text or a web page under a workbook's name. */
const isText = (bytes: Uint8Array) => !bytes.subarray(0, 512).includes(0)
const isPacked = (bytes: Uint8Array) => bytes[0] === 0x50

const STYLES = 'xl/styles.xml'
const SHEET = /^xl\/worksheets\/[^/]+\.xml$/i
/** Only the cells of a workbook are drawn: no charts, no pictures. Most of its other drawings are lines. */
const NOT_DRAWN = /^xl\/(?:charts|media)\//i
/** Files inside a workbook of the format before 2007. */
const EMBEDDED = /\/MBD[\dA-F]{8}\//
const DRAWING = /^xl\/drawings\/drawing/

/** The library goes through each column and cell that a sheet names, also where nothing stands: a few letters could name billions. */
const withinSheet = (xml: string) =>
  xml
    .replace(/<(?:\w+:)?col(?:umn)? [^<>]*>/gi, column => column.replace(/\d{5,}/g, String(MOST_COLUMNS)))
    .replace(/(<(?:\w+:)?hyperlink [^<>]*ref=["']\w+):\w+/g, '$1')

/** How many rows at the head of a sheet its author keeps in view. */
function frozenRows(parts: Parts, id = ''): number {
  const relations = strFromU8(parts['xl/_rels/workbook.xml.rels'] ?? new Uint8Array()).match(/<Relationship [^<>]*>/g) ?? []
  const target = relations.find(relation => relation.includes(`Id="${id}"`))?.match(/Target="(?:\/?xl\/)?(.*?)"/)?.[1]
  const start = parts[`xl/${target}`]?.subarray(0, 5000)
  const pane = start && /<(?:\w+:)?pane [^<>]*>/.exec(strFromU8(start))?.[0]
  return pane?.includes('"frozen') ? Number(/ySplit="(\d+)"/.exec(pane)?.[1] ?? 0) : 0
}

/** Reads a workbook, and tells whether it holds more than cells. */
export async function readWorkbook(bytes: Uint8Array<ArrayBuffer>): Promise<{ book: WorkBook; hasPictures: boolean }> {
  if (!isPacked(bytes) && bytes.length > MOST_TEXT) throw new Error('Too large')
  // Its own markup of texts in several fonts takes a "<" for a tag.
  const plain = { cellHTML: false, cellNF: true }
  if (isText(bytes)) {
    const text = decodeText(bytes.buffer)
    // A format of the eighties, in which a line can name billions of rows.
    if (text.startsWith('ID;')) throw new Error('Old format')
    return { book: read(withoutNames(withinSheet(text)), { ...plain, type: 'string' }), hasPictures: false }
  }
  // `cellStyles` tells what is hidden.
  const options = { ...plain, cellStyles: true, dateNF: 'yyyy/m/d' }
  if (!isPacked(bytes)) {
    for (const { id, format } of USUAL_FORMATS) SSF.load(format, id)
    const book: WorkBook & { cfb?: { FullPaths: string[] } } = read(bytes, { ...options, bookFiles: true })
    return { book, hasPictures: !!book.cfb?.FullPaths.some(path => EMBEDDED.test(path)) }
  }
  const parts = await unpack(bytes)
  const sheets = Object.keys(parts).filter(name => SHEET.test(name))
  if (!sheets.length) throw new Error('Not a workbook')
  let tags = 0
  for (const name of sheets) {
    const xml = withinSheet(strFromU8(parts[name]!))
    tags += countTags(xml)
    parts[name] = strToU8(xml)
  }
  if (tags > MOST_TAGS) throw new Error('Too large')
  const hasPictures = Object.entries(parts).some(
    ([name, content]) => NOT_DRAWN.test(name) || (DRAWING.test(name) && strFromU8(content).includes('<a:t>')),
  )
  if (parts[STYLES]) parts[STYLES] = strToU8(withFormats(strFromU8(parts[STYLES])))
  const book = read(pack(parts), options)
  for (const { name = '', id } of (book.Workbook?.Sheets ?? []) as { name?: string; id?: string }[])
    if (book.Sheets[name]) book.Sheets[name]['!frozen'] = frozenRows(parts, id)
  return { book, hasPictures }
}

/** Where a line of the sheet stands once the hidden ones before it are gone. */
function placesWithoutHidden(lines: RowInfo[] = []): (line: number) => number {
  let hidden = 0
  const before = Array.from({ length: Math.min(lines.length, MOST_ROWS) }, (_, i) => (lines[i]?.hidden ? hidden++ : hidden))
  return line => line - (before[line] ?? hidden)
}

/**
 * What a reader may see of a sheet: the author's hidden rows and columns stay hidden, and merged cells shrink to what is left of
 * them. Long texts are cut, as one may stand in thousands of cells.
 */
export function visiblePart(sheet: WorkSheet, since1904 = false): WorkSheet {
  const { '!rows': rows, '!cols': columns, '!merges': merges = [] } = sheet
  const rowPlace = placesWithoutHidden(rows)
  const columnPlace = placesWithoutHidden(columns)
  const place = ({ r, c }: CellAddress) => ({ r: rowPlace(r), c: columnPlace(c) })

  const part: WorkSheet = { '!frozen': rowPlace(sheet['!frozen'] ?? 0) }
  function put(cell: CellObject | undefined, at: CellAddress) {
    if (!cell) return
    // Other programs leave the counting to the reader's; an empty total would mislead.
    if (cell.t === 'z' && cell.f) Object.assign(cell, { t: 's', v: `=${cell.f}` })
    if (typeof cell.v === 'string' && cell.v.length > LONGEST_TEXT) cell.v = cell.w = `${cell.v.slice(0, LONGEST_TEXT)}…`
    // Lists write ="007" so that no program drops the zeros.
    if (cell.w === `="${cell.v}"`) cell.w = cell.v as string
    // Cells of plain texts have no format, and their dates have this one: they stay as they are written.
    if (cell.t === 'n' && typeof cell.z === 'string' && cell.z !== 'm/d/yy')
      cell.w = numberText(cell.v as number, cell.z, since1904)
    // Written into the table as it is, its quotes and ">" would end the cell's tag.
    delete cell.z
    part[utils.encode_cell(at)] = cell
  }
  for (const key in sheet) {
    if (key.startsWith('!')) continue
    const at = utils.decode_cell(key)
    if (!rows?.[at.r]?.hidden && !columns?.[at.c]?.hidden) put(sheet[key], place(at))
  }
  part['!merges'] = merges.flatMap(({ s, e }) => {
    const start = place(s)
    const next = place({ r: e.r + 1, c: e.c + 1 })
    if (next.r === start.r || next.c === start.c) return []
    // Its text stands in its first cell, which may be hidden.
    put(sheet[utils.encode_cell(s)], start)
    return { s: start, e: { r: next.r - 1, c: next.c - 1 } }
  })
  return part
}
