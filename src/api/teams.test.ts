import { expect, test, vi } from 'vitest'
import * as request from '@/core/request'
import { countTeams } from './teams'

const team = (...members: string[]) => ({ members: members.map(memberId => ({ memberId })) })
const pages = (...rows: object[][]) => {
  const total = rows.flat().length
  return (answer: (page: number) => object) =>
    vi.spyOn(request, 'httpPost').mockImplementation(async (_, page) => {
      const { currentPage } = page as { currentPage: number }
      return { code: 200, data: { dataList: rows[currentPage - 1] ?? [], ...answer(total) } } as never
    })
}
const full = Array.from({ length: 100 }, (_, i) => team(String(i)))

test.each([
  ['known', (total: number) => ({ dataNumber: total })],
  ['untold', () => ({})],
])('teams over several pages, whose number is %s', async (_, more) => {
  pages(full, full, [team('1', 'a'), team('')])(more)
  expect(await countTeams()).toEqual({ teams: 202, people: 101 })
})
