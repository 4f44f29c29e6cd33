import { read, utils, type CellObject, type WorkBook, type WorkSheet } from '@e965/xlsx'
import DOMPurify from 'dompurify'
import { drawOnDemand } from './drawOnDemand'
import { previewProgram, type PreviewProgram } from './program'

/** So many cells are drawn at once; more follow when the reader comes near their end. */
const CELLS_AT_ONCE = 2000
const LONGEST_TEXT = 2000

/**
 * Shortens what no cell could show, as one long text may stand in thousands of them. Answers the place of the last cell that
 * holds something: a sheet's own word on its size is often far too large.
 */
function prepare(sheet: WorkSheet): { row: number; column: number } {
  const last = { row: -1, column: -1 }
  for (const key in sheet) {
    if (key.startsWith('!')) continue
    const { r, c } = utils.decode_cell(key)
    last.row = Math.max(last.row, r)
    last.column = Math.max(last.column, c)
    const cell = sheet[key] as CellObject
    if (typeof cell.v === 'string' && cell.v.length > LONGEST_TEXT) cell.v = cell.w = `${cell.v.slice(0, LONGEST_TEXT)}…`
  }
  return last
}

/** What the author has hidden stays hidden. */
function* rowsOf(sheet: WorkSheet, from: number, to: number, columns: number): Iterable<Element> {
  sheet['!ref'] = utils.encode_range({ s: { r: from, c: 0 }, e: { r: to, c: columns - 1 } })
  const html = utils.sheet_to_html(sheet, { header: '', footer: '' })
  const rows = DOMPurify.sanitize(html, { RETURN_DOM_FRAGMENT: true })!.querySelectorAll('tr')
  for (const [i, row] of rows.entries()) {
    if (sheet['!rows']?.[from + i]?.hidden) continue
    for (const cell of row.querySelectorAll('td'))
      if (sheet['!cols']?.[utils.decode_cell(cell.id.replace(/^.*-/, '')).c]?.hidden) cell.remove()
    yield row
  }
}

export interface ExcelProgram extends PreviewProgram {
  showSheet(index: number): void
}

export default previewProgram<ExcelProgram>(host => {
  let book: WorkBook
  let sheets: string[] = []
  let sheet: WorkSheet
  let last = { row: -1, column: -1 }
  let drawn = 0
  const table = document.createElement('table')

  const { end, start } = drawOnDemand(() => {
    if (drawn > last.row) return false
    const columns = last.column + 1
    const to = Math.min(last.row, drawn + Math.ceil(CELLS_AT_ONCE / columns) - 1)
    table.append(...rowsOf(sheet, drawn, to, columns))
    drawn = to + 1
    return true
  })

  function showSheet(index: number) {
    let problem = ''
    table.replaceChildren()
    scrollTo(0, 0)
    try {
      sheet = book.Sheets[sheets[index]!]!
      last = prepare(sheet)
      drawn = 0
      start()
    } catch (error) {
      problem = (error as Error).message
    }
    void host.update({ empty: last.row < 0, problem })
  }

  return {
    async open(file: Blob) {
      // Its own markup of texts in several fonts takes a "<" for a tag. `cellStyles` tells what is hidden.
      book = read(await file.arrayBuffer(), { cellHTML: false, cellStyles: true, dateNF: 'yyyy/m/d' })
      sheets = book.SheetNames.filter((_, i) => !book.Workbook?.Sheets?.[i]?.Hidden)
      document.body.replaceChildren(table, end)
      await host.update({ sheets, empty: true })
      if (sheets.length) showSheet(0)
    },
    showSheet,
  }
})
