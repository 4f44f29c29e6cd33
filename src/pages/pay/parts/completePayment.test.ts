import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openMembershipAfterPay } from '@/api/payments'
import { PAGE_ROUTES } from '@/core/routes'
import { currentPage, openPage, pageUrl, relaunch, setPageRoutes, type PageQuery } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { readCashierQuery } from './cashierQuery'
import { completeCashierPayment } from './completePayment'

vi.mock('@/api/payments', () => ({ openMembershipAfterPay: vi.fn(), getPayOrder: vi.fn(), getPayPrivileges: vi.fn() }))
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
  const flags = storage.keys()!.filter(key => key !== 'paymentClaims')
  expect(flags).toEqual(flag ? [flag] : [])
  expect(await complete(query, true)).toBe(ofALink)
})

test('a membership that cannot be opened now is remembered, and the user still arrives', async () => {
  vi.mocked(openMembershipAfterPay).mockRejectedValue({ code: 500 })
  expect(await complete({ plan: 'monthly', level: '2' })).toBe(SUCCESS)
  expect(storage.get('paymentClaims')).toMatchObject([
    { isPaid: true, content: { memberLevelId: 3, durationType: 'monthly', payAmount: '9.9', orderId: 'P', autoRenew: 1 } },
  ])
})
