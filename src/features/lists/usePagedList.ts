import { reactive } from 'vue'
import { joinPages, NO_ROWS, type Page, type PageQuery } from '@/core/pagedRows'
import { LOAD_PATIENCE_MS, retryWhenSignedIn } from '@/core/useLoad'

interface PagedListOptions<Row> {
  pageSize?: number
  /** So many rows the server sends at once, too: a long list comes anew in a few large pages. */
  most?: number
  /** Rows that are not to be shown; they count towards a full page all the same. */
  keep?: (row: Row) => boolean
}

export interface PagedList<Row> {
  rows: Row[]
  loading: boolean
  /** The last request failed; `more` asks again. */
  failed: boolean
  /** That was to bring these rows anew: they are old. */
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
  let run = 0
  let running = Promise.resolve()
  let again = (): Promise<void> => Promise.resolve()
  let isUnderWay = false

  async function load(from: number, to: number, shown: () => Row[], current = ++run) {
    // Whoever asks again because no answer has come takes the first that does.
    again = () => load(from, to, shown, isUnderWay && !list.loading ? run : undefined)
    Object.assign(list, { loading: true, failed: false, isOld: false })
    isUnderWay = true
    const fail = () => current === run && Object.assign(list, { loading: false, failed: true, isOld: from === 1 })
    const patience = setTimeout(fail, LOAD_PATIENCE_MS)
    try {
      const wanted = (to - from + 1) * pageSize
      let requests = Math.ceil(wanted / most)
      while (wanted % requests) requests++
      const size = wanted / requests
      const numbers = Array.from({ length: requests }, (_, i) => from + i)
      const answers = await Promise.all(numbers.map(pageNum => fetch({ pageNum, pageSize: size })))
      if (current !== run) return
      run++
      const joined = joinPages(shown(), from > 1 ? known : NO_ROWS, answers, { pageSize: size, keep })
      const { rows, taken, ended } = joined
      pages = from - 1 + Math.ceil((taken * size) / pageSize)
      known = joined.known
      Object.assign(list, { rows, ended, loading: false, failed: false, isOld: false })
      isUnderWay = false
      // Nothing of these pages is to be shown, so nobody could scroll on.
      if (!rows.length && !ended) await load(pages + 1, pages + 1, () => [])
    } catch {
      fail()
    } finally {
      clearTimeout(patience)
      if (current === run) list.loading = isUnderWay = false
    }
  }

  const list = reactive({
    rows: [],
    loading: false,
    failed: false,
    isOld: false,
    ended: false,
    more: () => {
      if (list.failed) running = again()
      else if (!list.loading && !list.ended) running = load(pages + 1, pages + 1, () => list.rows)
      return running
    },
    changed: () => {
      if (!isUnderWay) return
      isUnderWay = false
      running = again()
    },
    restart: ({ keepRows, pages: count = pages } = {}) => {
      const wanted = keepRows ? Math.max(count, 1) : 1
      if (!keepRows) Object.assign(list, { rows: [] })
      list.ended = false
      return (running = load(1, wanted, () => []))
    },
  }) as PagedList<Row>
  retryWhenSignedIn(() => list.failed, list.more)
  return list
}
