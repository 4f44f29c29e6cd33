import { createApp, h, nextTick, ref } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import { httpGet, httpPost } from '@/core/request'
import { PAGE_ROUTES } from '@/core/routes'
import { translateText } from '@/i18n'
import { isIosDevice } from '@/platform/device'
import { shownChoice, shownToast } from '@/platform/feedback'
import { currentPage, pressBack, relaunch, setPageRoutes } from '@/platform/pages'
import { findVerification } from './bought'
import CreditVerifySheet from './CreditVerifySheet.vue'
import { noteOrder } from './orders'

vi.mock('@/core/request', () => ({ httpGet: vi.fn(), httpPost: vi.fn() }))
vi.mock('@/platform/device', async original => ({ ...(await original<object>()), isIosDevice: vi.fn(() => true) }))
setPageRoutes(PAGE_ROUTES)

const PLANS = [{ id: 9, name: '年度核验', payPrice: 9900, marketPrice: 19_900, remark: '核验、展示' }]
const answers: Record<string, unknown> = {}
const answer = async (path: string) => (path.includes('package/list') ? { code: 0, data: { records: PLANS } } : answers[path])

const sheet = ref<InstanceType<typeof CreditVerifySheet>>()
const app = createApp(() => h(CreditVerifySheet, { ref: sheet, payReturnScene: 'creditHub' }))
app.config.globalProperties.$t = translateText
relaunch('packageSettings/pages/invite/invite')
app.mount(document.body.appendChild(document.createElement('div')))

const dialog = () => document.querySelector<HTMLElement>('[role=dialog]')!
const text = () => dialog().textContent!.replaceAll(/\s+/g, '')
const pay = async () => {
  const buttons = [...document.querySelectorAll('button')]
  buttons.find(({ textContent }) => textContent.includes('立即支付'))!.click()
  await nextTick()
}
/** Answers what comes of it. */
async function open() {
  const bought = sheet.value!.open({ esid: 'es-1', companyName: '恒铝' })
  await vi.waitFor(() => expect(text()).toMatch(/¥99\/年¥199核验展示/))
  return { bought }
}
const sellOnPhone = (channel: object) =>
  vi.stubGlobal('phoneShell', { payments: { channels: async () => [{ id: 'appleiap', ...channel }] } })

beforeEach(() => {
  vi.clearAllMocks()
  localStorage.clear()
  vi.mocked(httpGet).mockImplementation(answer as typeof httpGet)
  vi.mocked(httpPost).mockImplementation(answer as typeof httpPost)
  answers['/client/pay/apple/verify'] = { code: 0 }
  hold(false)
  fill(1)
})

const hold = (data: boolean | null) => (answers['/client/login/hasconsumecondition'] = { code: 0, data })
const fill = (dataCount: number) =>
  (answers['/client/creditinvestigation/info/overview'] = { code: 200, data: { shareholderInfo: { dataCount } } })

test('who goes back while a purchase is prepared on an iPhone is not asked for money', async () => {
  const buy = vi.fn()
  let offer = () => {}
  const requestProduct = vi.fn(() => new Promise<void>(resolve => (offer = resolve)))
  sellOnPhone({ requestProduct, buy })
  answers['/pay/wallet-recharge/create'] = { code: 0, data: { payOrderId: 'P4', package: { productId: 'com.app.plan' } } }
  await open()
  await pay()
  await vi.waitFor(() => expect(requestProduct).toHaveBeenCalled())
  pressBack()
  offer()
  await new Promise(setImmediate)
  expect(buy).not.toHaveBeenCalled()
  expect(dialog().getAttribute('aria-modal')).toBe('true')
})

test('on an iPhone it is bought in place, and a second try pays for the same order', async () => {
  const buy = vi.fn(async () => ({ transactionIdentifier: 'T1', receipt: 'R' }))
  buy.mockRejectedValueOnce(new Error('No answer'))
  sellOnPhone({ requestProduct: async () => [], buy, finishTransaction: async () => undefined })
  answers['/pay/wallet-recharge/create'] = { code: 200, data: {}, message: '请先完善企业信息' }
  const { bought } = await open()
  await pay()
  await vi.waitFor(() => expect(shownToast.value?.text).toBe('请先完善企业信息'))
  answers['/pay/wallet-recharge/create'] = { code: 0, data: { payOrderId: 'P2', package: { productId: 'com.app.plan' } } }
  await pay()
  await vi.waitFor(() => expect(shownToast.value?.text).toBe('No answer'))
  answers['/pay/wallet-recharge/create'] = { code: 0, data: { payOrderId: 'P3' } }
  await pay()
  expect(await bought).toMatchObject({ state: 'held' })
  expect(buy).toHaveBeenLastCalledWith({ productid: 'com.app.plan', username: 'P2', manualFinishTransaction: true })
  expect(await findVerification('es-1')).toMatchObject({ state: 'held' })
  expect(currentPage()!.route).toContain('invite')
})

test('nothing is sold for an empty file, nor what has been bought, and where only the user knows, they are asked', async () => {
  const offer = () => sheet.value!.open({ esid: 'es-2' })
  const isSold = () => dialog().getAttribute('aria-modal') === 'true'
  fill(0)
  expect(await offer()).toBeUndefined()
  expect([isSold(), shownToast.value?.text]).toEqual([false, '请先填写信用信息'])

  fill(1)
  hold(true)
  const answerWith = async (choice: number | undefined, words: string) => {
    const answered = offer()
    await vi.waitFor(() => expect(shownChoice.isOpen).toBe(true))
    expect(shownChoice.options.text).toContain(words)
    shownChoice.answer(choice)
    return answered
  }
  expect([await answerWith(undefined, '如果是为这家企业'), isSold()]).toEqual([undefined, false])
  expect([await answerWith(0, '如果是为这家企业'), isSold()]).toEqual([{ state: 'unsure' }, false])

  // Another company was paid for since.
  noteOrder('P6', { esId: 'es-2', paidAt: 1, time: Date.now(), isCounted: true })
  noteOrder('P7', { esId: 'es-3', paidAt: 1, time: Date.now() })
  expect([await answerWith(0, '这家企业的信用核验已付费'), isSold()]).toMatchObject([{ state: 'unsure' }, false])
  const answered = answerWith(1, '这家企业的信用核验已付费')
  await vi.waitFor(() => expect(isSold()).toBe(true))
  pressBack()
  expect(await answered).toBeUndefined()

  noteOrder('P7', { esId: 'es-2', paidAt: Date.now() })
  expect([await offer(), isSold()]).toEqual([expect.objectContaining({ state: 'held' }), false])

  // A server that says neither yes nor no has taken nothing.
  hold(null)
  expect([await offer(), isSold()]).toEqual([undefined, false])
})

test('elsewhere it is paid at the cashier', async () => {
  vi.mocked(isIosDevice).mockReturnValue(false)
  answers['/pay/wallet-recharge/create'] = { code: 0, data: { payOrderId: 'P5' } }
  const { bought } = await open()
  await pay()
  expect(await bought).toBeUndefined()
  expect(currentPage()).toMatchObject({
    route: 'pages/pay/index',
    query: { amount: '99', payOrderId: 'P5', payReturnScene: 'creditHub' },
  })
})
