import { reactive } from 'vue'

export interface PageQuery {
  pageNum: number
  pageSize: number
}

/** Short pages are the last ones, unless the server tells. */
export type Page<Row> = Row[] | { rows: Row[]; isLast: boolean }

interface PagedListOptions<Row> {
  pageSize?: number
  /** Rows that are not to be shown; they count towards a full page all the same. */
  keep?: (row: Row) => boolean
}

export interface PagedList<Row> {
  rows: Row[]
  loading: boolean
  /** The last request failed; `more` asks again. */
  failed: boolean
  /** There is nothing more to come. */
  ended: boolean
  /** The next page, or the one that is on its way; nothing after the end. What has failed is asked for again. */
  more(): Promise<void>
  /** To be told of a change to the rows: an answer that is on its way doesn't know of it, and is asked for anew. */
  changed(): void
  /** Empties the list and begins anew; with `keepRows` what stands there stays until as many pages, or `pages`, have come. */
  restart(options?: { keepRows?: boolean; pages?: number }): Promise<void>
}

/** What has come so far. */
interface Known {
  /** Of all rows, shown or not. */
  ids: ReadonlySet<unknown>
  /** The last page brought nothing new. */
  repeats: boolean
}
const NOTHING: Known = { ids: new Set(), repeats: false }

/** The rows with those of further pages behind them. `taken`: so many of the pages count, `ended`: nothing follows them. */
function joinPages<Row extends { id: unknown }>(
  shown: readonly Row[],
  known: Known,
  pages: readonly Page<Row>[],
  { pageSize, keep }: Required<PagedListOptions<Row>>,
) {
  const rows = [...shown]
  const ids = new Set([...known.ids, ...rows.map(({ id }) => id)])
  let { repeats } = known
  for (const [i, answer] of pages.entries()) {
    const { rows: page, isLast } = Array.isArray(answer) ? { rows: answer, isLast: answer.length < pageSize } : answer
    let hasNew = false
    for (const row of page) {
      // Those without an id are not the same one.
      if (row.id && ids.has(row.id)) continue
      hasNew = true
      ids.add(row.id)
      if (keep(row)) rows.push(row)
    }
    // New rows above may have moved a whole page down. But asked for more than there is, some servers send their last page again.
    const ended = isLast || !page.length || (repeats && !hasNew)
    repeats = !hasNew
    if (ended) return { rows, known: { ids, repeats }, taken: i + 1, ended }
  }
  return { rows, known: { ids, repeats }, taken: pages.length, ended: false }
}

/** A list that comes page by page. An answer from before a restart is never heard. Nothing is asked until `restart`. */
export function usePagedList<Row extends { id: unknown }>(
  fetch: (query: PageQuery) => Promise<Page<Row>>,
  { pageSize = 10, keep = () => true }: PagedListOptions<Row> = {},
): PagedList<Row> {
  let pages = 0
  let known = NOTHING
  let run = 0
  let running = Promise.resolve()
  let again = (): Promise<void> => Promise.resolve()

  async function load(from: number, to: number, shown: () => Row[]) {
    const current = ++run
    again = () => load(from, to, shown)
    Object.assign(list, { loading: true, failed: false })
    try {
      const numbers = Array.from({ length: to - from + 1 }, (_, i) => from + i)
      const answers = await Promise.all(numbers.map(pageNum => fetch({ pageNum, pageSize })))
      if (current !== run) return
      const joined = joinPages(shown(), from > 1 ? known : NOTHING, answers, { pageSize, keep })
      const { rows, taken, ended } = joined
      pages = from - 1 + taken
      known = joined.known
      Object.assign(list, { rows, ended })
      // Nothing of these pages is to be shown, so nobody could scroll on.
      if (!rows.length && !ended) await load(pages + 1, pages + 1, () => [])
    } catch {
      if (current === run) list.failed = true
    } finally {
      if (current === run) list.loading = false
    }
  }

  const list = reactive({
    rows: [],
    loading: false,
    failed: false,
    ended: false,
    more: () => {
      if (list.failed) running = again()
      else if (!list.loading && !list.ended) running = load(pages + 1, pages + 1, () => list.rows)
      return running
    },
    changed: () => {
      if (list.loading) running = again()
    },
    restart: ({ keepRows, pages: count = pages } = {}) => {
      const wanted = keepRows ? Math.max(count, 1) : 1
      if (!keepRows) Object.assign(list, { rows: [] })
      list.ended = false
      return (running = load(1, wanted, () => []))
    },
  }) as PagedList<Row>
  return list
}
