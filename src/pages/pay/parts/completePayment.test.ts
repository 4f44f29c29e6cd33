import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { getPayPrivileges, openMembershipAfterPay } from '@/api/payments'
import { PAGE_ROUTES } from '@/core/routes'
import { readCashierQuery } from '@/features/payments/cashierQuery'
import { noteOrder } from '@/features/payments/orders'
import { confirm } from '@/platform/feedback'
import { currentPage, goBack, openPage, pageUrl, relaunch, setPageRoutes, type PageQuery } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { completeCashierPayment } from './completePayment'
import { membershipOf } from './usePayment'

vi.mock('@/api/payments', () => ({ openMembershipAfterPay: vi.fn(), getPayOrder: async () => ({}), getPayPrivileges: vi.fn() }))
vi.mock('@/platform/feedback', async original => ({ ...(await original<object>()), confirm: vi.fn(async () => true) }))
setPageRoutes(PAGE_ROUTES)
const OPENER = 'packageSettings/pages/invite/invite'

beforeEach(() => vi.useFakeTimers())
afterEach(() => {
  vi.useRealTimers()
  localStorage.clear()
})

async function complete(query: PageQuery, isLinked = false) {
  relaunch(OPENER)
  const url = pageUrl('pages/pay/index', { payOrderId: 'P', amount: '9.9', ...query })
  if (isLinked) relaunch(url)
  else openPage(url)
  const done = completeCashierPayment(readCashierQuery(currentPage()!.query), currentPage()!)
  await vi.runAllTimersAsync()
  await done
  return pageUrl(currentPage()!.route, currentPage()!.query)
}

const SUCCESS = '/pages/pay/success?amount=9.9'
const recharge = (payReturnScene = '') => ({ orderType: 'recharge', payReturnScene })

test.each<[PageQuery, leadsTo: string, flag?: string, ofALink?: string]>([
  [recharge(), SUCCESS],
  [recharge('work'), SUCCESS],
  [recharge('creditDetail'), `${SUCCESS}&scrollToBean=1`, 'creditDetailScrollToBeanAfterRecharge'],
  [recharge('creditInfoFill'), '/packageCreditFill/pages/creditSubmitStatus/creditSubmitStatus'],
  [recharge('generateContent'), `/${OPENER}`, 'genContentBeanRechargeSuccess', SUCCESS],
  [recharge('simpleConversation'), `/${OPENER}`, 'longConvBeanRechargeSuccess', SUCCESS],
  [{}, SUCCESS],
  [{ payReturnScene: 'longConversation' }, `/${OPENER}`, 'longConvBeanRechargeSuccess', SUCCESS],
  [
    { payReturnScene: 'membershipUpgrade' },
    `/${OPENER}`,
    'membershipUpgradePaySuccess',
    '/packageSettings/pages/membershipUpgrade/membershipUpgrade?paySuccess=1',
  ],
  [{ entCertify: 'simple' }, '/packageSettings/pages/entrepreneurCertify/entrepreneurCertifySimple'],
])('what was paid for with %j leads to %s', async (query, leadsTo, flag, ofALink = leadsTo) => {
  expect(await complete(query)).toBe(leadsTo)
  const flags = storage.keys().filter(key => key !== 'kept:paymentClaims')
  expect(flags).toEqual(flag ? [flag] : [])
  expect(await complete(query, true)).toBe(ofALink)
})

test('a membership that cannot be opened now is remembered, and the user still arrives', async () => {
  vi.mocked(openMembershipAfterPay).mockRejectedValue({ code: 500 })
  const query = { payOrderId: 'P', amount: '9.9', plan: 'monthly', level: '2' }
  noteOrder('P', { membership: membershipOf(readCashierQuery(query)) })
  expect(await complete(query)).toBe(SUCCESS)
  expect(storage.get('kept:paymentClaims')).toMatchObject([
    {
      paidAt: expect.any(Number),
      membership: { memberLevelId: 3, durationType: 'monthly', payAmount: '9.9', orderId: 'P', autoRenew: 1 },
    },
  ])
})

test('a payment stays news to whoever has left the cashier before its word came', async () => {
  relaunch(OPENER)
  openPage('pages/pay/index?payOrderId=P')
  const cashier = currentPage()!
  goBack()
  void completeCashierPayment(readCashierQuery(cashier.query), cashier)
  await vi.runAllTimersAsync()
  expect(storage.get('kept:paymentClaims')).toMatchObject([{ payOrderId: 'P', isNews: true }])
})

test('reports that were paid for are waited for', async () => {
  const none = { isTester: false, beans: 0, basicReports: 0, premiumReports: 0 }
  const [asked, told] = [vi.mocked(getPayPrivileges), vi.mocked(confirm)]
  asked
    .mockRejectedValueOnce({})
    .mockResolvedValueOnce(none)
    .mockResolvedValueOnce({ ...none, premiumReports: 1 })
  expect(await complete({ orderType: 'credit_unlock' })).toBe(`/${OPENER}`)
  expect(asked).toHaveBeenCalledTimes(3)
  asked.mockResolvedValue(none)
  expect(await complete({ orderType: 'credit_unlock' })).toBe(`/${OPENER}`)
  expect(told.mock.calls.map(([{ title }]) => title)).toEqual(['支付成功', '提示'])
})
