import { beforeEach, expect, test, vi } from 'vitest'
import { getMemberPrivileges, getPayPrivileges } from '@/api/payments'
import { listRechargePackages, packageOf } from '@/api/wallet'
import { confirm, shownToast } from '@/platform/feedback'
import { openPage, setPageRoutes } from '@/platform/pages'
import { loadArchivedReports, type CreditReport } from './keptReports'
import { useCreditReport } from './useCreditReport'

vi.mock('@/api/payments')
vi.mock('@/api/wallet', async original => ({ ...(await original<object>()), listRechargePackages: vi.fn() }))
vi.mock('@/platform/feedback', async original => ({ ...(await original<object>()), confirm: vi.fn(async () => true) }))

setPageRoutes([{ path: 'credit' }])
openPage('credit')

const ask = vi.mocked(getMemberPrivileges)
const openBeanSheet = vi.fn()
const openReport = vi.fn()
const open = (esId = 'es-1') =>
  useCreditReport({ company: { name: '恒铝', esId }, openBeanSheet, openReport, scrollToBeanCard: vi.fn() })

function sell(price: number) {
  const packages = [
    { id: 21, name: '征信报告', payPrice: price },
    { id: 22, name: '征信报告+AI解读', payPrice: 12_800 },
  ]
  vi.mocked(listRechargePackages).mockResolvedValue({ packages: packages.map(packageOf), bankTransfer: {} as never })
}
const hold = (beans: number, basicReports = 0) =>
  vi.mocked(getPayPrivileges).mockResolvedValue({ beans, basicReports, premiumReports: 0, isTester: false })

const offer = { packageId: '21', name: '征信报告', description: '', price: 990, tier: 'basic' } as const
const waits = { url: '', status: 1 }
const isReady = (url: string) => ({ url, status: 2 })

beforeEach(() => {
  vi.useFakeTimers()
  localStorage.clear()
  vi.clearAllMocks()
  ask.mockReset()
  sell(990)
  hold(5000)
})

test('a report is followed until it is there, found again later, and kept when a newer one is bought', async () => {
  const { payCreditReportWithBeans, kept } = open()
  ask.mockResolvedValueOnce(waits).mockResolvedValueOnce(waits).mockResolvedValueOnce(isReady('a.pdf'))
  await payCreditReportWithBeans.run(offer)
  await vi.advanceTimersByTimeAsync(5999)
  expect(kept.report).toMatchObject({ url: '', source: 'beans' })
  await vi.advanceTimersByTimeAsync(1)
  expect(openReport).toHaveBeenCalledWith(expect.objectContaining({ url: 'a.pdf', tier: 'basic' }))

  const later = open()
  expect(later.kept.report).toMatchObject({ url: 'a.pdf' })
  expect(open('es-2').kept.report).toBeUndefined()
  ask.mockRejectedValueOnce({ code: 500, msg: '金豆不足' })
  await later.payCreditReportWithBeans.run(offer)
  await vi.advanceTimersByTimeAsync(0)
  expect(shownToast.value?.text).toBe('金豆不足')
  expect(later.kept).toMatchObject({ report: { url: 'a.pdf' }, archive: [] })

  ask.mockResolvedValueOnce(isReady('b.pdf'))
  await later.payCreditReportWithBeans.run(offer)
  await vi.advanceTimersByTimeAsync(0)
  expect(later.kept).toMatchObject({ report: { url: 'b.pdf' }, archive: [{ url: 'a.pdf' }] })
  expect(loadArchivedReports('es-1')).toHaveLength(1)
})

test('one that takes too long is asked for again when the user comes back, and not paid for twice', async () => {
  ask.mockResolvedValue(waits)
  await open().payCreditReportWithBeans.run(offer)
  await vi.advanceTimersByTimeAsync(90_500)
  expect(shownToast.value?.text).toBe('报告生成超时，请稍后重试')
  expect(ask).toHaveBeenCalledTimes(31)

  ask.mockResolvedValue(isReady('a.pdf'))
  const { kept, refresh } = open()
  await refresh()
  expect(kept).toMatchObject({ report: { url: 'a.pdf' }, archive: [] })
  await refresh()
  expect(ask).toHaveBeenCalledTimes(32)
})

test('nothing is ordered with too few beans, at another price than was shown, or against the user’s will', async () => {
  const { payCreditReportWithBeans, kept } = open()
  hold(960)
  await payCreditReportWithBeans.run(offer)
  expect(openBeanSheet).toHaveBeenCalledWith({ requiredBeans: 990, currentBalance: 960 })
  hold(5000)
  sell(1990)
  await payCreditReportWithBeans.run(offer)
  expect(shownToast.value?.text).toBe('套餐价格已变更，请确认后再支付')
  sell(990)
  kept.report = { url: 'a.pdf' } as CreditReport
  vi.mocked(confirm).mockResolvedValueOnce(false)
  await payCreditReportWithBeans.run(offer)
  expect(ask).not.toHaveBeenCalled()
})

test('a report that the last privilege has paid for stays', async () => {
  hold(0, 1)
  const { useReportPrivilege, refresh, countOf, kept } = open()
  await refresh()
  expect(countOf('basic')).toBe(1)
  hold(0, 0)
  ask.mockResolvedValueOnce(isReady('a.pdf'))
  await useReportPrivilege.run('basic')
  await vi.advanceTimersByTimeAsync(0)
  await refresh()
  expect(countOf('basic')).toBe(0)
  expect(kept.report).toMatchObject({ url: 'a.pdf', source: 'privilege' })
  expect(ask).toHaveBeenCalledTimes(1)
})
