import { reactive } from 'vue'
import { joinPages, NO_ROWS, type Page, type PageQuery } from '@/core/pagedRows'
import { usePatience, type Standing } from '@/core/patience'

interface PagedListOptions<Row> {
  pageSize?: number
  /** So many rows the server may send at once: a long list comes anew in a few large pages. */
  most?: number
  /** Rows that are not to be shown; they count towards a full page all the same. */
  keep?: (row: Row) => boolean
}

export interface PagedList<Row> extends Standing {
  rows: Row[]
  /** The last request was to bring these rows anew, and failed: they are old. */
  isOld: boolean
  /** There is nothing more to come. */
  ended: boolean
  /** The next page, or the one that is on its way; nothing after the end. What has failed is asked for again. */
  more(): Promise<void>
  /** To be told of a change to the rows: an answer that is on its way doesn't know of it, and is asked for anew. */
  changed(): void
  /** Empties the list and begins anew; with `keepRows` what stands there stays until as many pages, or `pages`, have come. */
  restart(options?: { keepRows?: boolean; pages?: number }): Promise<void>
}

/** A list that comes page by page. An answer from before a restart is never heard. Nothing is asked until `restart`. */
export function usePagedList<Row extends { id: unknown }>(
  fetch: (query: PageQuery) => Promise<Page<Row>>,
  { pageSize = 10, most = pageSize, keep = () => true }: PagedListOptions<Row> = {},
): PagedList<Row> {
  let pages = 0
  let known = NO_ROWS
  let isAnew = false

  /** The pages from one to another, behind the rows that stand there unless the first is among them. */
  function load(from: number, to: number): Promise<void> {
    isAnew = from === 1
    const wanted = (to - from + 1) * pageSize
    let requests = Math.ceil(wanted / most)
    while (wanted % requests) requests++
    const size = wanted / requests
    const numbers = Array.from({ length: requests }, (_, i) => from + i)
    list.failed = false
    return patience.ask(
      () => Promise.all(numbers.map(pageNum => fetch({ pageNum, pageSize: size }))),
      answers => {
        const joined = joinPages(isAnew ? [] : list.rows, isAnew ? NO_ROWS : known, answers, { pageSize: size, keep })
        const { rows, taken } = joined
        known = joined.known
        // A large page may be short only because the server sends fewer at once: ordinary ones tell where the end is.
        const isCut = joined.ended && size > pageSize
        const ended = joined.ended && !isCut
        pages = isCut ? Math.floor(known.marks.size / pageSize) : from - 1 + (taken * size) / pageSize
        Object.assign(list, { rows, ended })
        // Nothing of these pages is to be shown, so nobody could scroll on.
        if (!rows.length && !ended) return load(pages + 1, pages + 1)
      },
    )
  }

  const list = reactive({
    rows: [],
    loading: false,
    failed: false,
    reason: '',
    get isOld() {
      return list.failed && isAnew
    },
    ended: false,
    async more() {
      if (list.failed || list.loading) await patience.again()
      else if (!list.ended) await load(pages + 1, pages + 1)
    },
    changed: () => patience.changed(),
    restart({ keepRows, pages: count = pages } = {}) {
      if (!keepRows) list.rows = []
      list.ended = false
      return load(1, keepRows ? Math.max(count, 1) : 1)
    },
  }) as PagedList<Row>
  const patience = usePatience(list)
  return list
}
