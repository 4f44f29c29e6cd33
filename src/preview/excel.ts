import { utils, type WorkBook, type WorkSheet } from '@e965/xlsx'
import DOMPurify from 'dompurify'
import { drawOnDemand } from './drawOnDemand'
import { previewProgram, type PreviewProgram } from './program'
import { readWorkbook, visiblePart } from './workbook'

/** How many cells are drawn at once; more follow when the reader comes near their end. */
const CELLS_AT_ONCE = 2000

/** The place of the last cell that holds something: a sheet's own word on its size is often far too large. */
function lastOf(sheet: WorkSheet): { row: number; column: number } {
  const last = { row: -1, column: -1 }
  for (const key in sheet) {
    if (key.startsWith('!')) continue
    const { r, c } = utils.decode_cell(key)
    last.row = Math.max(last.row, r)
    last.column = Math.max(last.column, c)
  }
  return last
}

function rowsOf(sheet: WorkSheet, from: number, to: number, columns: number): Iterable<Element> {
  sheet['!ref'] = utils.encode_range({ s: { r: from, c: 0 }, e: { r: to, c: columns - 1 } })
  const html = utils.sheet_to_html(sheet, { header: '', footer: '' })
  return DOMPurify.sanitize(html, { RETURN_DOM_FRAGMENT: true })!.querySelectorAll('tr')
}

export interface ExcelProgram extends PreviewProgram {
  showSheet(index: number): Promise<void>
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

  async function showSheet(index: number) {
    let problem = ''
    table.replaceChildren()
    scrollTo(0, 0)
    try {
      sheet = visiblePart(book.Sheets[sheets[index]!]!)
      last = lastOf(sheet)
      drawn = 0
      await start()
    } catch (error) {
      problem = (error as Error).message
    }
    await host.update({ empty: last.row < 0, problem })
  }

  return {
    async open(file: Blob) {
      const read = await readWorkbook(new Uint8Array(await file.arrayBuffer()))
      book = read.book
      sheets = book.SheetNames.filter((_, i) => !book.Workbook?.Sheets?.[i]?.Hidden)
      document.body.replaceChildren(table, end)
      await host.update({ sheets, empty: true, missing: read.hasPictures ? 'pictures' : undefined })
      if (sheets.length) await showSheet(0)
    },
    showSheet,
  }
})
