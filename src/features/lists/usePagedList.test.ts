import { expect, test, vi } from 'vitest'
import type { PageQuery } from '@/core/pagedRows'
import { usePagedList } from './usePagedList'

const row = (id: number, status = 0) => ({ id, status })
const range = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, i) => row(from + i))
const idsOf = (list: { rows: { id: number }[] }) => list.rows.map(({ id }) => id)

/** A server that answers when it is told to. */
function server() {
  const asked: { query: PageQuery; answer: (rows: { id: number; status: number }[]) => void; fail: () => void }[] = []
  const fetch = (query: PageQuery) =>
    new Promise<{ id: number; status: number }[]>((answer, fail) => asked.push({ query, answer, fail: () => fail(new Error()) }))
  return { asked, fetch }
}

test('a restart neither waits for an older request nor takes its rows', async () => {
  const { asked, fetch } = server()
  const list = usePagedList(fetch, { pageSize: 2 })
  const first = list.restart()
  const second = list.restart()
  expect(asked.map(({ query }) => query.pageNum)).toEqual([1, 1])
  asked[1]!.answer([row(7), row(8)])
  await second
  asked[0]!.answer([row(1)])
  await first
  expect([idsOf(list), list.ended, list.loading]).toEqual([[7, 8], false, false])
})

test('a failed page is neither the end nor an empty list, and can be asked for again', async () => {
  const { asked, fetch } = server()
  const list = usePagedList(fetch, { pageSize: 2 })
  const first = list.restart()
  asked[0]!.answer(range(1, 2))
  await first
  const second = Promise.all([list.more(), list.more()])
  expect(asked).toHaveLength(2)
  asked[1]!.fail()
  await second
  expect([idsOf(list), list.failed, list.ended]).toEqual([[1, 2], true, false])
  const again = list.more()
  expect(asked[2]!.query.pageNum).toBe(2)
  asked[2]!.answer([row(3)])
  await again
  expect([idsOf(list), list.failed, list.ended]).toEqual([[1, 2, 3], false, true])
})

test('rows stay when they cannot be brought anew, and are known to be old until they are', async () => {
  const { asked, fetch } = server()
  const list = usePagedList(fetch, { pageSize: 2 })
  const first = list.restart()
  asked[0]!.answer([row(1)])
  await first
  const reload = list.restart({ keepRows: true })
  asked[1]!.fail()
  await reload
  expect([idsOf(list), list.isOld]).toEqual([[1], true])
  const again = list.more()
  asked[2]!.answer([row(2)])
  await again
  expect([idsOf(list), list.isOld]).toEqual([[2], false])
})

test.each([
  ['hidden rows count towards a full page', [row(3), row(4, 1)], [1, 2, 3], false],
  ['rows that moved to the next page come once', [row(2), row(3)], [1, 2, 3], false],
  ['those without an id are not the same one', [row(0), row(0)], [1, 2, 0, 0], false],
])('%s', async (_, page, ids, ended) => {
  const pages = [range(1, 2), page]
  const list = usePagedList(async ({ pageNum }) => pages[pageNum - 1]!, {
    pageSize: 2,
    keep: ({ status }) => status === 0,
  })
  await list.restart()
  await list.more()
  expect([idsOf(list), list.ended]).toEqual([ids, ended])
})

test.each([
  ['a whole page that has moved down is not the end', [range(1, 2), range(3, 4)], [1, 2, 3, 4], false],
  ['a last page that comes again and again is', [range(1, 2), range(1, 2)], [1, 2], true],
])('%s', async (_, next, ids, ended) => {
  const pages = [range(1, 2), ...next]
  const list = usePagedList(async ({ pageNum }) => pages[pageNum - 1]!, { pageSize: 2 })
  await list.restart()
  await list.more()
  await list.more()
  expect([idsOf(list), list.ended]).toEqual([ids, ended])
})

test('pages without a row to show are passed over', async () => {
  const hidden = [row(1, 1), row(2, 1)]
  const listOf = (pages: ReturnType<typeof row>[][]) =>
    usePagedList(async ({ pageNum }) => pages[pageNum - 1]!, { pageSize: 2, keep: ({ status }) => status === 0 })
  const list = listOf([hidden, [row(3)]])
  await list.restart()
  expect([idsOf(list), list.ended, list.loading]).toEqual([[3], true, false])

  const empty = listOf([hidden, hidden, hidden])
  await empty.restart()
  expect([idsOf(empty), empty.ended]).toEqual([[], true])
})

test('the server may say that a full page is the last, or that a short one is not', async () => {
  const pages = [[row(1)], range(2, 3)]
  const fetch = vi.fn(async ({ pageNum }: PageQuery) => ({ rows: pages[pageNum - 1]!, isLast: pageNum === 2 }))
  const list = usePagedList(fetch, { pageSize: 2 })
  await list.restart()
  await list.more()
  await list.more()
  expect([idsOf(list), list.ended, fetch.mock.calls.length]).toEqual([[1, 2, 3], true, 2])
})

test('a quiet restart shows as many pages as before, and the old ones until then', async () => {
  let offset = 0
  const list = usePagedList(async ({ pageNum }) => range(offset + pageNum * 2 - 1, offset + pageNum * 2), { pageSize: 2 })
  await list.restart()
  await list.more()
  offset = 10
  const restart = list.restart({ keepRows: true })
  expect(idsOf(list)).toEqual([1, 2, 3, 4])
  await restart
  expect(idsOf(list)).toEqual([11, 12, 13, 14])
})

test('a long list comes anew in a few large pages, and goes on where it was', async () => {
  const all = range(1, 60)
  const fetch = vi.fn(async ({ pageNum, pageSize }: PageQuery) => all.slice((pageNum - 1) * pageSize, pageNum * pageSize))
  const list = usePagedList(fetch, { pageSize: 2, most: 10 })
  await list.restart()
  for (let page = 2; page <= 12; page++) await list.more()
  fetch.mockClear()
  all.unshift(row(0))
  await list.restart({ keepRows: true })
  expect(fetch).toHaveBeenCalledTimes(3)
  expect(idsOf(list)).toEqual(all.slice(0, 24).map(({ id }) => id))
  await list.more()
  expect(idsOf(list)).toEqual(all.slice(0, 26).map(({ id }) => id))
})

test('a server that sends fewer rows at once than a long list asks for does not end it', async () => {
  const all = range(1, 60)
  const fetch = async ({ pageNum, pageSize }: PageQuery) =>
    all.slice((pageNum - 1) * pageSize, (pageNum - 1) * pageSize + Math.min(pageSize, 25))
  const list = usePagedList(fetch, { most: 50 })
  await list.restart({ pages: 4, keepRows: true })
  expect([list.rows.length, list.ended]).toEqual([25, false])
  while (!list.ended) await list.more()
  expect(idsOf(list)).toEqual(all.map(({ id }) => id))
})
