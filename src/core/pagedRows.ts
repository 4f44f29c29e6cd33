export interface PageQuery {
  pageNum: number
  pageSize: number
}

/** Short pages are the last ones, unless the server tells. */
export type Page<Row> = Row[] | { rows: Row[]; isLast: boolean }

/** What has come so far. */
export interface KnownRows {
  /** Ids of all rows so far, hidden ones too; a row without an id counts by its content. */
  marks: ReadonlySet<unknown>
  /** The last page brought nothing new. */
  repeats: boolean
}
export const NO_ROWS: KnownRows = { marks: new Set(), repeats: false }

/** The rows with those of further pages behind them. `taken`: so many of the pages count, `ended`: nothing follows them. */
export function joinPages<Row extends { id: unknown }>(
  shown: readonly Row[],
  known: KnownRows,
  pages: readonly Page<Row>[],
  { pageSize, keep = () => true }: { pageSize: number; keep?: (row: Row) => boolean },
) {
  const rows = [...shown]
  const marks = new Set([...known.marks, ...rows.map(({ id }) => id)])
  let { repeats } = known
  for (const [i, answer] of pages.entries()) {
    const { rows: page, isLast } = Array.isArray(answer) ? { rows: answer, isLast: answer.length < pageSize } : answer
    const before = marks.size
    for (const row of page) {
      // Those without an id are not the same one, even if they look alike.
      if (row.id && marks.has(row.id)) continue
      marks.add(row.id || JSON.stringify(row))
      if (keep(row)) rows.push(row)
    }
    const hasNew = marks.size > before
    // New rows above may have moved a whole page down. But asked for more than there is, some servers send their last page again.
    const ended = isLast || !page.length || (repeats && !hasNew)
    repeats = !hasNew
    if (ended) return { rows, known: { marks, repeats }, taken: i + 1, ended }
  }
  return { rows, known: { marks, repeats }, taken: pages.length, ended: false }
}

/** All rows of a list that comes page by page. */
export async function fetchAllRows<Row extends { id: unknown }>(
  fetch: (query: PageQuery) => Promise<Page<Row>>,
  pageSize = 100,
): Promise<Row[]> {
  let all = { rows: [] as Row[], known: NO_ROWS, ended: false }
  for (let pageNum = 1; !all.ended; pageNum++)
    all = joinPages(all.rows, all.known, [await fetch({ pageNum, pageSize })], { pageSize })
  return all.rows
}
