import { effectScope, nextTick } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { httpGet } from '@/core/request'
import { TransportError } from '@/platform/http'
import { storage } from '@/platform/storage'
import { findMyCompany } from '../myCompany'
import { certifyOnce } from './certifyOnce'
import { useEnterpriseSearch } from './useEnterpriseSearch'
import { clockOf, readInvitation } from './useInvitation'

vi.mock('@/core/request', () => ({ httpGet: vi.fn() }))

beforeEach(() => void vi.useFakeTimers({ now: 1_000_000 }))
afterEach(() => vi.useRealTimers())

const DAY = 86_400_000
const credit = { qualificationCode: 'Q1', userId: '7', esId: '70' }

test.each<[link: string, query: Record<string, string>, read: object]>([
  ['to a credit file', credit, { credit, shareToken: '', expireAt: 1_000_000 + DAY }],
  ['to a credit file, in its older words', { token: 'Q1', userId: '7', esid: '70', expireAt: '5' }, { credit, expireAt: 5 }],
  ['from nobody', { ...credit, userId: 'null', token: 'T' }, { credit: undefined, shareToken: 'T', expireAt: 0 }],
  ['to a certification', { enterpriseShareToken: 'T', token: 'other' }, { shareToken: 'T' }],
  ['without anything', { expireAt: 'soon' }, { credit: undefined, shareToken: '', expireAt: 0 }],
])('an invitation %s', (_, query, read) => expect(readInvitation(query)).toMatchObject(read))

test('a time of many hours', () => {
  expect(clockOf(120 * 3600 + 61)).toEqual(['120', '01', '01'])
  expect(clockOf(0)).toEqual(['00', '00', '00'])
})

test('a search shows what belongs to the text in its field, and drops a choice that is not there any longer', async () => {
  const answers = new Map<string, (names: string[]) => void>()
  const find = vi.fn(async (keyword: string) => {
    const names = await new Promise<string[]>(resolve => answers.set(keyword, resolve))
    return names.map(name => ({ enterpriseId: name, enterpriseEsId: '', enterpriseName: name }))
  })
  const scope = effectScope()
  const search = scope.run(() => useEnterpriseSearch(find))!
  const type = async (text: string) => {
    search.text = text
    await nextTick()
    await vi.advanceTimersByTimeAsync(300)
  }
  const answer = async (keyword: string, ...names: string[]) => {
    answers.get(keyword)!(names)
    await vi.advanceTimersByTimeAsync(0)
  }

  await type('  ')
  expect(find).not.toHaveBeenCalled()
  await type('北')
  await type('北程 ')
  await answer('北程', '北程科技')
  await answer('北', '北方')
  expect(search.found.data?.map(hit => hit.enterpriseName)).toEqual(['北程科技'])

  search.chosen = search.found.data![0]
  await type('北程科')
  await answer('北程科', '北程科贸', '北程科技')
  expect(search.chosen?.enterpriseName).toBe('北程科技')
  await type('南')
  expect(search.chosen).toBeDefined()
  await answer('南')
  expect(search.chosen).toBeUndefined()
  scope.stop()
})

test.each([
  ['has come', { enterpriseVerifyStatus: '待审核' }, 1],
  ['has not come', {}, 2],
  ['has not come, for a company with an earlier one', { enterpriseVerifyStatus: '已认证', latestApplyVerifyStatus: '已驳回' }, 2],
])('a certification that %s before its answer was lost', async (_, data, sendings) => {
  vi.mocked(httpGet).mockResolvedValue({ code: 200, data })
  const create = vi.fn().mockRejectedValueOnce(new TransportError('request:fail answer lost')).mockResolvedValue('taken')
  const handIn = certifyOnce(create)
  const { signal } = new AbortController()
  await expect(handIn({ enterpriseEsId: '7' }, signal)).rejects.toThrow()
  await handIn({ enterpriseEsId: '7' }, signal)
  expect(create).toHaveBeenCalledTimes(sendings)
})

test.each([
  ['PERSON', undefined],
  ['COMPANY', 'nobody knows'],
])('what a refusal says of the company of a %s: %s', async (identityType, known) => {
  storage.set('currentIdentity', { identityType, identityId: 7 })
  vi.mocked(httpGet).mockRejectedValue({ code: 500, msg: '系统繁忙' })
  expect(await findMyCompany().catch(() => 'nobody knows')).toBe(known)
})
