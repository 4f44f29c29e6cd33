import { beforeEach, expect, test } from 'vitest'
import { storage } from '@/platform/storage'
import { archiveReport, loadArchivedReports, restoreLastReport, type CreditReport } from './keptReports'

const report = (url: string): CreditReport => ({ url, tier: 'basic', source: 'beans', packageId: '21', generatedAt: 1 })
const urls = () => loadArchivedReports('es-1').map(({ url }) => url)

beforeEach(() => localStorage.clear())

test('the archive holds the last twelve, each once', () => {
  for (let i = 1; i <= 13; i++) archiveReport(loadArchivedReports('es-1'), report(`${i}.pdf`), 'es-1')
  archiveReport(loadArchivedReports('es-1'), report('5.pdf'), 'es-1')
  expect(urls()).toEqual([5, 13, 12, 11, 10, 9, 8, 7, 6, 4, 3, 2].map(i => `${i}.pdf`))
})

test('what earlier versions of the app have kept is still found', () => {
  const [old, current] = ['creditDetail_archivedReports_v1_es-1', 'creditDetail_archivedReports_v2_es-1']
  storage.set(old, JSON.stringify([{ id: 'r_1', url: 'a.pdf', tier: 'premium', createdAt: 5 }, { url: ' ' }]))
  expect(loadArchivedReports('es-1')).toEqual([{ id: 'r_1', url: 'a.pdf', tier: 'premium', createdAt: 5 }])
  expect(storage.get(old)).toBeUndefined()
  storage.set(current, 'broken')
  expect(urls()).toEqual([])
  storage.set('creditDetail_beanLastReport_v1_es-1', { esId: 'es-1', url: 'b.pdf', tier: 'premium', generatedAt: 7 })
  expect(restoreLastReport('es-1')).toMatchObject({ url: 'b.pdf', source: 'beans', generatedAt: 7 })
  storage.set('creditDetail_beanLastReport_v1_es-2', { esId: 'es-1', url: 'b.pdf' })
  expect(restoreLastReport('es-2')).toBeUndefined()
})
