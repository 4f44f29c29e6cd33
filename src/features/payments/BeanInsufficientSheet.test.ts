import { createApp, h, nextTick, ref } from 'vue'
import { Checkbox } from 'vant'
import { beforeEach, expect, test, vi } from 'vitest'
import { httpGet, httpPost } from '@/core/request'
import { PAGE_ROUTES } from '@/core/routes'
import { translateText } from '@/i18n'
import { confirm, shownToast } from '@/platform/feedback'
import { currentPage, pressBack, relaunch, setPageRoutes } from '@/platform/pages'
import BeanInsufficientSheet from './BeanInsufficientSheet.vue'
import { defaultTier, type RechargeTier } from './packages'

vi.mock('@/core/request', () => ({ httpGet: vi.fn(), httpPost: vi.fn() }))
vi.mock('@/platform/feedback', async original => ({ ...(await original<object>()), confirm: vi.fn() }))
setPageRoutes(PAGE_ROUTES)

const PACKAGES = [
  { id: 1, payPrice: 600 },
  { id: 2, payPrice: 990 },
  { id: 3, payPrice: 3000, bonusPrice: 300 },
  { id: 4, payPrice: 0 },
]

const answers: Record<string, unknown> = {}
const answer = async (path: string) => (path.includes('package/list') ? { code: 0, data: { records: PACKAGES } } : answers[path])

const events = { onOpen: vi.fn(), onClose: vi.fn(), 'onSelect-recharge': vi.fn() }
const scene = ref('longConversation')
const sheet = ref<InstanceType<typeof BeanInsufficientSheet>>()
const app = createApp(() => h(BeanInsufficientSheet, { ref: sheet, payReturnScene: scene.value, ...events }))
app.use(Checkbox)
app.config.globalProperties.$t = translateText
relaunch('packageSettings/pages/invite/invite')
app.mount(document.body.appendChild(document.createElement('div')))

const text = () => document.querySelector('[role=dialog]')!.textContent!.replaceAll(/\s+/g, '')
const press = async (name: string) => {
  const buttons = [...document.querySelectorAll<HTMLElement>('button, [role=checkbox]')]
  const nameOf = (button: HTMLElement) =>
    button.getAttribute('aria-label') ?? (document.getElementById(button.getAttribute('aria-labelledby')!) ?? button).textContent
  buttons.find(button => nameOf(button)!.includes(name))!.click()
  await nextTick()
}

beforeEach(() => {
  sheet.value!.close()
  vi.clearAllMocks()
  localStorage.clear()
  relaunch('packageSettings/pages/invite/invite')
  vi.mocked(httpGet).mockImplementation(answer as typeof httpGet)
  vi.mocked(httpPost).mockImplementation(answer as typeof httpPost)
  Object.assign(answers, {
    '/pay/wallet/get': { code: 0, data: { balance: 120.9 } },
    '/client/account/identity/list': { code: 200, data: [{ identityType: 'PERSON', currentSelected: 0 }] },
    '/pay/wallet-recharge/create': { code: 200, data: { payOrderId: 'P1' } },
  })
})

test.each([
  [[600, 1000, 3000], 380, 0],
  [[600, 1000, 3000], 2000, 2],
  [[600, 1000, 3000, 4000], 5000, 2],
  [[600, 1000], 5000, 1],
  [[3000, 1000, 1000], 700, 1],
  [[], 5, 0],
])('of %j the tier that is offered for %i missing is number %i', (totals, shortfall, place) => {
  expect(
    defaultTier(
      totals.map(beans => ({ beans, bonus: 0 }) as RechargeTier),
      shortfall,
    ),
  ).toBe(place)
})

test('the page hears what it knew and what the wallet says; an enterprise is offered its own way', async () => {
  answers['/client/account/identity/list'] = { code: 200, data: [{ identityType: 'COMPANY' }] }
  void sheet.value!.open({ requiredBeans: 500, currentBalance: 300 })
  await vi.waitFor(() => expect(events.onOpen).toHaveBeenCalledTimes(2))
  expect(events.onOpen.mock.calls.flat()).toEqual([
    { requiredBeans: 500, currentBalance: 300, shortfall: 200 },
    { requiredBeans: 500, currentBalance: 120, shortfall: 380 },
  ])
  await vi.waitFor(() => expect(text()).toMatch(/需要5\.00金豆.*1\.20金豆，还差3\.80金豆.*开通企业会员/))
  expect(text()).not.toContain('充值金豆')
  sheet.value!.close()

  expect(await sheet.value!.openIfInsufficient({ requiredBeans: 100 })).toBe(false)
  expect(sheet.value!.isOverlayActive()).toBe(false)
  expect(sheet.value!.handleSystemBack()).toBe(false)
})

test('leaving is asked about every time, and staying changes nothing', async () => {
  void sheet.value!.open({ requiredBeans: 800, initialPanel: 'recharge' })
  await vi.waitFor(() => expect(text()).toContain('到账金豆9.90金豆'))
  await press('6.00')
  await press('我已阅读')
  for (const stays of [true, true, false]) {
    expect([sheet.value!.isOverlayActive(), text()]).toEqual([true, expect.stringContaining('到账金豆6.00金豆')])
    vi.mocked(confirm).mockResolvedValueOnce(stays)
    await press('关闭')
    await nextTick()
  }
  expect(confirm).toHaveBeenCalledTimes(3)
  expect(events.onClose).toHaveBeenCalledOnce()

  void sheet.value!.open({ initialPanel: 'recharge' })
  await nextTick()
  pressBack()
  await nextTick()
  expect(text()).toContain('选择补充方式')
  pressBack()
  expect(sheet.value!.isOverlayActive()).toBe(false)
  expect(confirm).toHaveBeenCalledTimes(3)
})

test('beans are paid at the cashier, at the exact price', async () => {
  void sheet.value!.open({ requiredBeans: 800, initialPanel: 'recharge' })
  await vi.waitFor(() => expect(text()).toContain('¥9.9'))
  await press('立即充值')
  expect(httpPost).not.toHaveBeenCalled()
  await press('我已阅读')
  await press('立即充值')
  await vi.waitFor(() => expect(events.onClose).toHaveBeenCalledOnce())
  expect(vi.mocked(httpPost).mock.calls[0]![1]).toEqual({ packageId: '2', payPrice: 990 })
  expect(currentPage()).toMatchObject({
    route: 'pages/pay/index',
    query: { orderType: 'recharge', amount: '9.9', timeout: '7200', payOrderId: 'P1', payReturnScene: 'longConversation' },
  })
  expect(events['onSelect-recharge']).toHaveBeenCalledWith(expect.objectContaining({ totalBeans: 990, payOrderId: 'P1' }))
})

test('tiers of the page itself are shown until it takes them back, and cannot be ordered', async () => {
  void sheet.value!.open({ initialPanel: 'recharge' })
  sheet.value!.setRechargePackages([{ beans: 10, bonus: 2 }])
  await vi.waitFor(() => expect(text()).toMatch(/10\.00金豆¥10送2\.00到账金豆12\.00金豆/))
  await press('我已阅读')
  await press('立即充值')
  await vi.waitFor(() => expect(shownToast.value?.text).toBe('金额无效'))
  sheet.value!.setRechargePackages([])
  await vi.waitFor(() => expect(text()).toContain('9.90金豆'))
})
