import { utils, type Range, type WorkBook, type WorkSheet } from '@e965/xlsx'
import { serve } from '../platform/remote'
import { readWorkbook, visiblePart } from './workbook'

/** How many letters are drawn at once; a cell without any takes as long as this many. */
const LETTERS_AT_ONCE = 20_000
const LETTERS_OF_CELL = 20
/** How many rows are drawn at once, also where cells are joined over more. */
const MOST_ROWS = 1000
/** A browser stops over wider tables. */
const MOST_COLUMNS = 1000
/** More would fill the screen. */
const MOST_FROZEN = 50

/** In pixels: letters of the Latin alphabet, others, the room around them, and the widest column. */
const NARROW = 8
const WIDE = 13
const ROOM = 18
const WIDEST = 256

const textOf = (sheet: WorkSheet, r: number, c: number): string => {
  const cell = sheet[utils.encode_cell({ r, c })]
  return String(cell?.w ?? cell?.v ?? '')
}

function widthOf(text: string): number {
  let width = ROOM
  for (let i = 0; i < text.length && width < WIDEST; i++) width += text.charCodeAt(i) < 0x2e80 ? NARROW : WIDE
  return Math.min(width, WIDEST)
}

export interface SheetSize {
  rows: number
  /** How many of them stay in view. */
  frozen: number
  /** Of each column, in pixels. */
  widths: number[]
  /** Whether there are more columns. */
  isCut: boolean
}

/** Counts what holds something: a sheet's own word on its size is often far too large. */
function measure(sheet: WorkSheet): SheetSize {
  const joined = new Set(sheet['!merges']?.flatMap(({ s, e }) => (e.c > s.c ? [utils.encode_cell(s)] : [])))
  const widths: number[] = []
  let rows = 0
  for (const key in sheet) {
    if (key.startsWith('!')) continue
    const { r, c } = utils.decode_cell(key)
    const text = textOf(sheet, r, c)
    if (!text.trim()) continue
    rows = Math.max(rows, r + 1)
    widths[c] = Math.max(widths[c] ?? 0, joined.has(key) ? 0 : widthOf(text))
  }
  return {
    rows,
    frozen: sheet['!frozen'] < rows && sheet['!frozen'] <= MOST_FROZEN ? sheet['!frozen'] : 0,
    widths: Array.from(widths.slice(0, MOST_COLUMNS), width => width || NARROW + ROOM),
    isCut: widths.length > MOST_COLUMNS,
  }
}

let book: WorkBook
let sheet: WorkSheet
let size: SheetSize
let joined: Range[] = []

/** Runs beside the frame: reading a long price list takes a phone seconds, in which nobody could press anything. */
const reader = {
  async open(file: Blob) {
    const read = await readWorkbook(new Uint8Array(await file.arrayBuffer()))
    book = read.book
    const sheets = book.SheetNames.filter((_, i) => !book.Workbook?.Sheets?.[i]?.Hidden)
    return { sheets, hasPictures: read.hasPictures }
  },

  /** The rows that are read from now on are those of this sheet. */
  choose(name: string) {
    sheet = visiblePart(book.Sheets[name]!, book.Workbook?.WBProps?.date1904)
    joined = sheet['!merges']!.toSorted((a, b) => a.s.r - b.s.r)
    return (size = measure(sheet))
  },

  /** Rows from this one on as a table, and which one follows them. */
  read(from: number) {
    let to = from
    // What stays in view is a piece of its own.
    if (!from && size.frozen) to = size.frozen
    else
      for (let letters = 0; to < size.rows && letters < LETTERS_AT_ONCE; to++)
        for (let column = 0; column < size.widths.length; column++) letters += LETTERS_OF_CELL + textOf(sheet, to, column).length
    // Joined cells stay together; some are joined down to the end of the sheet.
    for (const { s, e } of joined) if (s.r < to) to = Math.min(Math.max(to, e.r + 1), size.rows, from + MOST_ROWS)
    sheet['!merges'] = joined
      .filter(({ s, e }) => s.r < to && e.r >= from)
      .map(({ s, e }) => ({ s: { c: s.c, r: Math.max(s.r, from) }, e: { c: e.c, r: Math.min(e.r, to - 1) } }))
    sheet['!ref'] = utils.encode_range({ s: { r: from, c: 0 }, e: { r: to - 1, c: size.widths.length - 1 } })
    return { html: utils.sheet_to_html(sheet, { header: '', footer: '' }), next: to }
  },
}

export type SheetReader = typeof reader

serve(globalThis as unknown as MessagePort, reader)
