import { beforeEach, expect, test, vi } from 'vitest'
import { listCreditExportRecords, type CreditExportRecord } from '@/api/creditReports'
import { CREDIT_REPORT } from '@/api/executionRecords'
import { getMemberPrivileges, getPayPrivileges } from '@/api/payments'
import { getWallet, listRechargePackages, packageOf } from '@/api/wallet'
import { replaceExecutionRecords } from '@/core/executionRecords'
import { clearSessionState } from '@/core/sessionLife'
import { remakeTask } from '@/features/history/remakeTask'
import { chooseAction, confirm, shownToast } from '@/platform/feedback'
import { TransportError } from '@/platform/http'
import { goBack, openPage, setPageRoutes } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { useCreditReport } from './useCreditReport'

vi.mock('@/api/payments')
vi.mock('@/api/creditReports')
vi.mock('@/api/executionRecords', async original => ({ ...(await original<object>()), loadExecutionRecords: vi.fn() }))
vi.mock('@/api/wallet', async original => ({ ...(await original<object>()), getWallet: vi.fn(), listRechargePackages: vi.fn() }))
vi.mock('@/features/history/remakeTask', () => ({ remakeTask: vi.fn() }))
vi.mock('@/platform/feedback', async original => ({
  ...(await original<object>()),
  confirm: vi.fn(),
  chooseAction: vi.fn(),
}))

setPageRoutes([{ path: 'home' }, { path: 'credit' }])

const ask = vi.mocked(getMemberPrivileges)
const openBeanSheet = vi.fn()
const openReport = vi.fn()
let users = 0
let me = ''
const signIn = (clientAccountId: string) => storage.set('clientInfo', { clientAccountId })
const open = (company = { name: '恒铝', esId: 'es-1' }) =>
  useCreditReport({ company, openBeanSheet, openReport, scrollToBeanCard: vi.fn() })

function sell(price: number) {
  const packages = [
    { id: 21, name: '征信报告', payPrice: price },
    { id: 22, name: '征信报告+AI解读', payPrice: 12_800 },
  ]
  vi.mocked(listRechargePackages).mockResolvedValue({ packages: packages.map(packageOf), bankTransfer: {} as never })
}
/** What the server lists of the company. */
const list = (...files: Partial<CreditExportRecord>[]) => {
  const file = { id: '', companyName: '恒铝', createTime: '', fieldName: '征信报告', fileName: '', isWaiting: false, url: '' }
  vi.mocked(listCreditExportRecords).mockResolvedValue(files.map(news => ({ ...file, ...news })))
}
const hold = (beans: number, basicReports = 0) => {
  vi.mocked(getWallet).mockResolvedValue({ balance: beans })
  vi.mocked(getPayPrivileges).mockResolvedValue({ beans, basicReports, premiumReports: 0, isTester: false })
}

const offer = { packageId: '21', name: '征信报告', description: '', price: 990, tier: 'basic' } as const
const premium = { ...offer, packageId: '22', price: 12_800, tier: 'premium' } as const
const waits = { url: '', status: 1, message: '' }
const isReady = (url: string) => ({ url, status: 2, message: '' })
const lost = new TransportError('request:fail answer lost')
const soon = () => vi.advanceTimersByTimeAsync(0)

beforeEach(() => {
  vi.useFakeTimers()
  localStorage.clear()
  signIn((me = `U${users++}`))
  openPage('home')
  openPage('credit')
  vi.clearAllMocks()
  ask.mockReset()
  vi.mocked(confirm).mockReset().mockResolvedValue(true)
  sell(990)
  hold(50_000)
  list()
})

test('a report is followed until it is there, found again by id, by name and after a sign-out, and kept when a newer one is bought', async () => {
  const { payCreditReportWithBeans, bought } = open({ name: '恒铝', esId: '' })
  ask.mockResolvedValueOnce(waits).mockResolvedValueOnce(waits).mockResolvedValueOnce(isReady('a.pdf'))
  void payCreditReportWithBeans(offer)
  await vi.advanceTimersByTimeAsync(5999)
  expect(bought.value).toMatchObject({ orders: [{ packageId: '21', isUnsure: false }], report: undefined })
  await vi.advanceTimersByTimeAsync(1)
  expect(openReport).toHaveBeenCalledWith(expect.objectContaining({ url: 'a.pdf', tier: 'basic' }))

  clearSessionState()
  signIn('somebody else')
  expect(open().bought.value.report).toBeUndefined()
  signIn(me)
  const later = open()
  expect(later.bought.value.report).toMatchObject({ url: 'a.pdf' })
  expect(open({ name: '', esId: 'es-2' }).bought.value.report).toBeUndefined()
  ask.mockRejectedValueOnce({ code: 500, msg: '金豆不足' })
  await later.payCreditReportWithBeans(offer)
  expect(shownToast.value?.text).toBe('金豆不足')
  expect(later.bought.value).toMatchObject({ orders: [], report: { url: 'a.pdf' }, archive: [] })

  ask.mockResolvedValueOnce(isReady('b.pdf'))
  await later.payCreditReportWithBeans(offer)
  expect(open({ name: '', esId: 'es-1' }).bought.value).toMatchObject({ report: { url: 'b.pdf' }, archive: [{ url: 'a.pdf' }] })
})

test('only a press asks the server, and whoever leaves finds the report later', async () => {
  ask.mockResolvedValueOnce(waits).mockResolvedValueOnce(waits)
  void open().payCreditReportWithBeans(offer)
  await soon()
  goBack()
  openPage('credit')
  const { bought, isMaking, checkOrder, payCreditReportWithBeans } = open()
  expect(isMaking.value).toBe(true)
  await payCreditReportWithBeans(premium)
  expect(shownToast.value?.text).toBe('报告正在生成中')
  void checkOrder(bought.value.orders[0]!)
  expect(ask).toHaveBeenCalledTimes(1)
  await vi.advanceTimersByTimeAsync(3000)
  expect(ask).toHaveBeenCalledTimes(2)
  ask.mockResolvedValueOnce(isReady('a.pdf'))
  await vi.advanceTimersByTimeAsync(3000)
  expect(bought.value).toMatchObject({ orders: [], report: { url: 'a.pdf' } })
  await vi.advanceTimersByTimeAsync(100_000)
  expect(ask).toHaveBeenCalledTimes(3)
})

test('a report that the server lists by now is taken from there: the question may order another', async () => {
  ask.mockResolvedValueOnce(waits)
  void open().payCreditReportWithBeans(offer)
  await soon()
  list({ url: 'a.pdf' })
  const { bought, checkOrder } = open()
  await checkOrder(bought.value.orders[0]!)
  await vi.advanceTimersByTimeAsync(10_000)
  expect(bought.value).toMatchObject({ orders: [], report: { url: 'a.pdf' }, archive: [] })
  expect(ask).toHaveBeenCalledTimes(1)
})

test('after a lost answer the user decides whether to ask again, for it may cost once more', async () => {
  ask.mockResolvedValueOnce(waits).mockRejectedValueOnce(lost)
  const { payCreditReportWithBeans, bought, checkOrder } = open()
  void payCreditReportWithBeans(offer)
  await vi.advanceTimersByTimeAsync(3000)
  expect(bought.value.orders).toMatchObject([{ isUnsure: true }])
  vi.mocked(confirm).mockResolvedValueOnce(false)
  await checkOrder(bought.value.orders[0]!)
  expect(ask).toHaveBeenCalledTimes(2)
  ask.mockResolvedValueOnce(isReady('a.pdf'))
  await payCreditReportWithBeans(offer)
  expect(bought.value).toMatchObject({ orders: [], report: { url: 'a.pdf' } })
})

test('also when the answer to the payment itself is lost', async () => {
  ask.mockImplementationOnce(async () => {
    hold(50_000 - 990)
    throw lost
  })
  vi.mocked(confirm).mockResolvedValue(false)
  const { payCreditReportWithBeans, bought } = open()
  await payCreditReportWithBeans(offer)
  expect(confirm).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ title: '上次的结果没有收到' }))
  expect(ask).toHaveBeenCalledTimes(1)
  expect(bought.value.orders).toMatchObject([{ isUnsure: true }])
})

test.each([
  ['has made it', [{ url: 'a.pdf' }], 1],
  ['is making it', [{ isWaiting: true }], 2],
])('unless the server lists that it %s', async (_, files, questions) => {
  ask.mockImplementationOnce(async () => {
    hold(50_000 - 990)
    list(...files)
    throw lost
  })
  ask.mockResolvedValueOnce(isReady('a.pdf'))
  const { payCreditReportWithBeans, bought } = open()
  await payCreditReportWithBeans(offer)
  expect(confirm).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ title: '报告生成完成' }))
  expect(ask).toHaveBeenCalledTimes(questions)
  expect(bought.value).toMatchObject({ orders: [], report: { url: 'a.pdf' } })
})

test.each([
  ['takes too long', waits, '报告生成超时，请稍后重试', 1],
  ['is given up', { url: '', status: 3, message: '生成失败' }, '生成失败', 0],
])('a report that %s', async (_, answer, word, openOrders) => {
  ask.mockResolvedValueOnce(waits).mockResolvedValue(answer)
  const { payCreditReportWithBeans, bought } = open()
  void payCreditReportWithBeans(offer)
  await vi.advanceTimersByTimeAsync(90_500)
  expect(ask.mock.calls.length).toBeLessThanOrEqual(31)
  expect(bought.value.orders).toHaveLength(openOrders)
  if (openOrders) expect(shownToast.value?.text).toBe(word)
})

test('nothing is ordered with too few beans, at another price than was shown, without room to note it, or against the user’s will', async () => {
  ask.mockResolvedValueOnce(isReady('a.pdf'))
  const { payCreditReportWithBeans } = open()
  await payCreditReportWithBeans(offer)
  hold(960)
  await payCreditReportWithBeans(offer)
  expect(openBeanSheet).toHaveBeenCalledWith(expect.objectContaining({ requiredBeans: 990, currentBalance: 960 }))
  hold(5000)
  sell(1990)
  await payCreditReportWithBeans(offer)
  expect(shownToast.value?.text).toBe('套餐价格已变更，请确认后再支付')
  sell(990)
  const write = vi.spyOn(storage, 'set').mockReturnValue(false)
  await payCreditReportWithBeans(offer)
  expect(shownToast.value?.text).toBe('手机存储空间不足，请先清理再支付')
  write.mockRestore()
  vi.mocked(confirm).mockResolvedValue(false)
  await payCreditReportWithBeans(offer)
  expect(ask).toHaveBeenCalledTimes(1)
})

test('what was paid for in a talk and came to nothing is made again, and not paid for', async () => {
  const failed = {
    id: '7',
    memoryId: '',
    name: '恒铝完整征信报告',
    progress: '',
    type: CREDIT_REPORT,
    status: 3,
    time: Date.now(),
  }
  replaceExecutionRecords([failed])
  vi.mocked(chooseAction).mockResolvedValue(0)
  await open().payCreditReportWithBeans(offer)
  replaceExecutionRecords([])
  expect(remakeTask).toHaveBeenCalledExactlyOnceWith('7')
  expect(ask).not.toHaveBeenCalled()
})

test('a report that the last privilege has paid for stays, and no further one is drawn', async () => {
  hold(0, 1)
  const { useReportPrivilege, bought } = open()
  ask.mockResolvedValueOnce(isReady('a.pdf'))
  await useReportPrivilege('basic')
  hold(0, 0)
  await useReportPrivilege('basic')
  expect(shownToast.value?.text).toBe('征信报告次数不足')
  expect(bought.value.report).toMatchObject({ url: 'a.pdf', source: 'privilege' })
  expect(ask).toHaveBeenCalledTimes(1)
})

test('a report whose answer was lost is asked for again at today’s cost, and at none that cannot be read', async () => {
  hold(50_000, 1)
  const { useReportPrivilege, checkOrder, bought } = open()
  ask.mockRejectedValueOnce(lost)
  await useReportPrivilege('basic')
  hold(50_000)
  vi.mocked(confirm).mockResolvedValueOnce(false)
  await checkOrder(bought.value.orders[0]!)
  expect(confirm).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ text: expect.stringContaining('9.90 金豆') }))
  vi.mocked(getPayPrivileges).mockRejectedValue(lost)
  await checkOrder(bought.value.orders[0]!)
  await useReportPrivilege('premium')
  expect(shownToast.value?.text).toBe('获取用户信息失败')
  expect(ask).toHaveBeenCalledTimes(1)
})

test('what earlier versions of the app have kept is still found', () => {
  storage.set(
    'creditDetail_archivedReports_v1_es-1',
    JSON.stringify([{ id: 'r_1', url: 'a.pdf', tier: 'premium', createdAt: 5 }, {}]),
  )
  storage.set('creditDetail_archivedReports_v2_es-1', 'broken')
  storage.set('creditDetail_beanLastReport_v1_es-1', { esId: 'es-1', url: 'b.pdf', tier: 'premium', generatedAt: 7 })
  const kept = {
    report: { url: 'b.pdf', source: 'beans', generatedAt: 7 },
    archive: [{ url: 'a.pdf', tier: 'premium', createdAt: 5 }],
  }
  expect(open().bought.value).toMatchObject(kept)
  clearSessionState()
  signIn(me)
  expect(open().bought.value).toMatchObject(kept)
})
