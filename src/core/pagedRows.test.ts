import { expect, test, vi } from 'vitest'
import { fetchAllRows } from './pagedRows'

const people = (...ids: number[]) => ids.map(id => ({ id, name: `${id}` }))

test.each([
  ['a short page', [people(1, 2), people(3, 4), people(5)], 5, 3],
  ['an empty one', [people(1, 2), people(3, 4)], 4, 3],
  ['the same page again and again', [people(1, 2), people(1, 2), people(1, 2), people(1, 2)], 2, 3],
  ['the same page without ids', Array.from({ length: 9 }, () => people(0, 0)), 6, 3],
])('a whole list is read until there is %s', async (_, pages, rows, asked) => {
  const fetch = vi.fn(async ({ pageNum }: { pageNum: number }) => pages[pageNum - 1] ?? [])
  expect(await fetchAllRows(fetch, 2)).toHaveLength(rows)
  expect(fetch).toHaveBeenCalledTimes(asked)
})
