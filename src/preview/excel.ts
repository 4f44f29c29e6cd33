import DOMPurify from 'dompurify'
import { remote } from '../platform/remote'
import { drawOnDemand } from './drawOnDemand'
import { previewProgram, type PreviewProgram } from './program'
import type { SheetReader, SheetSize } from './excelWorker'
import ExcelWorker from './excelWorker?worker&inline'

export interface ExcelProgram extends PreviewProgram {
  showSheet(index: number): Promise<void>
}

/** Each piece of a sheet is a table of its own, whose columns are as wide: a browser measures a long one anew for every row. */
function tableOf({ widths }: SheetSize): HTMLTableElement {
  const table = document.createElement('table')
  const columns = document.createElement('colgroup')
  for (const width of widths) columns.append(Object.assign(document.createElement('col'), { width }))
  table.style.width = `${widths.reduce((sum, width) => sum + width, 0)}px`
  table.append(columns)
  return table
}

export default previewProgram<ExcelProgram>(host => {
  const worker = new ExcelWorker()
  worker.onerror = () => host.fail()
  const reader = remote<SheetReader>(worker)
  let sheets: string[] = []
  let sheet: SheetSize = { rows: 0, frozen: 0, widths: [], isCut: false }
  let drawn = 0
  let hasPictures = false

  const { end, start } = drawOnDemand(async () => {
    const wanted = sheet
    if (drawn >= wanted.rows) return false
    const { html, next } = await reader.read(drawn)
    // Meanwhile another sheet may have been chosen.
    if (wanted !== sheet) return true
    const table = tableOf(wanted)
    table.append(...DOMPurify.sanitize(html, { RETURN_DOM_FRAGMENT: true })!.querySelectorAll('tr'))
    end.before(table)
    // A head of half the screen would leave no room for what it stands above.
    if (!drawn && wanted.frozen && table.offsetHeight < innerHeight / 3) table.className = 'head'
    drawn = next
    return drawn < wanted.rows
  })

  async function showSheet(index: number) {
    let problem = ''
    try {
      sheet = await reader.choose(sheets[index]!)
      drawn = 0
      document.body.replaceChildren(end)
      scrollTo(0, 0)
      await start()
    } catch (error) {
      problem = (error as Error).message
    }
    await host.update({ empty: !sheet.rows, problem, missing: sheet.isCut ? 'words' : hasPictures ? 'pictures' : undefined })
  }

  return {
    async open(file: Blob) {
      const read = await reader.open(file)
      sheets = read.sheets
      hasPictures = read.hasPictures
      await host.update({ sheets, empty: true })
      if (sheets.length) await showSheet(0)
    },
    showSheet,
  }
})
