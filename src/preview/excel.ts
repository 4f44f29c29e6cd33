import { read, utils, type WorkBook, type WorkSheet } from '@e965/xlsx'
import { cleanFragment } from './clean'
import { previewProgram, type PreviewProgram } from './program'

/** So many cells are drawn at once; more follow when the reader comes near their end. */
const CELLS_AT_ONCE = 10_000

/** The corner of the last cell that holds something; a sheet's own word on its size is often far too large. */
function lastCell(sheet: WorkSheet): { row: number; column: number } {
  const cells = Object.keys(sheet).filter(key => !key.startsWith('!'))
  let [row, column] = [-1, -1]
  for (const cell of cells) {
    const { r, c } = utils.decode_cell(cell)
    row = Math.max(row, r)
    column = Math.max(column, c)
  }
  return { row, column }
}

export interface ExcelProgram extends PreviewProgram {
  showSheet(index: number): void
}

export default previewProgram<ExcelProgram>(host => {
  let book: WorkBook
  const table = document.createElement('table')
  const end = document.createElement('i')
  let drawMore = () => {}
  new IntersectionObserver(([entry]) => entry!.isIntersecting && drawMore(), { rootMargin: '1000px' }).observe(end)

  function showSheet(index: number) {
    const sheet = book.Sheets[book.SheetNames[index]!]!
    const last = lastCell(sheet)
    let row = 0
    drawMore = () => {
      if (row > last.row) return
      const lastRow = Math.min(last.row, row + Math.ceil(CELLS_AT_ONCE / (last.column + 1)) - 1)
      const part = utils.encode_range({ s: { r: row, c: 0 }, e: { r: lastRow, c: last.column } })
      const html = utils.sheet_to_html({ ...sheet, '!ref': part }, { header: '', footer: '' })
      table.append(...cleanFragment(html).querySelectorAll('tr'))
      row = lastRow + 1
    }
    table.replaceChildren()
    drawMore()
    scrollTo(0, 0)
    void host.update({ empty: last.row < 0 })
  }

  return {
    async open(file: Blob) {
      book = read(await file.arrayBuffer())
      document.body.replaceChildren(table, end)
      if (book.SheetNames.length) showSheet(0)
      await host.update({ sheets: book.SheetNames })
    },
    showSheet,
  }
})
