import { effectScope } from 'vue'
import { expect, test, vi } from 'vitest'
import { getWallet } from '@/api/wallet'
import { apiBaseUrl } from '@/core/config'
import { PAGE_ROUTES } from '@/core/routes'
import { ownOrders } from '@/features/payments/orders'
import { orderPackage } from '@/features/payments/orderPackage'
import { settlePayments } from '@/features/payments/settle'
import { readCashierQuery } from '@/pages/pay/parts/cashierQuery'
import { completeCashierPayment } from '@/pages/pay/parts/completePayment'
import { payByChannel } from '@/pages/pay/parts/payByChannel'
import { usePayment } from '@/pages/pay/parts/usePayment'
import { startApp } from '@/platform/app'
import { isIosDevice } from '@/platform/device'
import { TransportError, type HttpRequest } from '@/platform/http'
import type { AppleTransaction, PaymentService } from '@/platform/native/payments'
import { currentPage, openPage, relaunch, setPageRoutes } from '@/platform/pages'
import { pause } from '@/platform/pause'
import { storage } from '@/platform/storage'
import { randomFrom } from './agent/line'
import payments from './api/payments'
import session from './api/session'
import wallet from './api/wallet'
import { orders } from './orders'
import { PACKAGES } from './packages'
import { createServer } from './server'
import { createAccount, openSession } from './world'

vi.mock('@/platform/device', async original => ({ ...(await original<object>()), isIosDevice: vi.fn() }))
vi.mock('@/platform/feedback', () => ({ showToast: () => {}, showOverlay: () => () => {}, confirm: async () => true }))
vi.mock('@/platform/http', async original => ({
  ...(await original<object>()),
  sendHttp: (request: HttpRequest) => send(request),
}))

const COUNT = 500
const random = randomFrom(7)
const server = createServer([payments, session, wallet])

/** How often something goes wrong; 0 in the end, when every debt has to be settled. */
let trouble = 1
const happens = (chance: number): boolean => random() < chance * trouble

let isRunning = true
/** Between any two steps the phone may close the app. What still runs of it then changes nothing any more. */
function step(): void {
  if (happens(0.01)) isRunning = false
  if (!isRunning) throw new Error('The app was closed')
}

async function send({ url, method, headers, data }: HttpRequest) {
  step()
  if (happens(0.05)) throw new TransportError('request:fail lost on the way')
  const answer = await server.request(url.slice(apiBaseUrl.length), {
    method,
    headers,
    body: data ? JSON.stringify(data) : undefined,
  })
  const body: unknown = await answer.json()
  if (happens(0.1)) await pause(random() * 5000)
  step()
  if (happens(0.05)) throw new TransportError('request:fail answer lost')
  if (happens(0.02)) return { statusCode: 502, headers: {}, data: {} }
  return { statusCode: answer.status, headers: {}, data: body }
}

/** How often the user's money was taken for each order. */
const charges = new Map<string, number>()
const charge = (id: string) => charges.set(id, (charges.get(id) ?? 0) + 1)

/** The user looks for their password, or changes their mind. */
async function decide(): Promise<void> {
  step()
  if (happens(0.15)) await pause(random() * 90_000)
  if (happens(0.2)) throw new Error('payment cancelled')
}

/** What the phone's services tell the app: the truth, at once, late or never, or that it failed. */
async function told<T>(result: T): Promise<T> {
  if (happens(0.15)) await pause(random() * 60_000)
  if (happens(0.1)) await new Promise(() => {})
  if (happens(0.05)) throw new Error('No answer')
  step()
  return result
}

let unfinished: AppleTransaction[] = []

const services: PaymentService = {
  async payWithWechat({ prepayid }) {
    await decide()
    const before = [...orders.values()].filter(({ status }) => status === 'paid')
    const { status } = await server.request(`/payment-services/wechat/${prepayid}`, { method: 'POST' })
    if (status !== 200) throw new Error('refused')
    for (const order of orders.values()) if (order.status === 'paid' && !before.includes(order)) charge(order.id)
    return told(undefined)
  },
  channels: async () => [
    {
      id: 'appleiap',
      requestProduct: async () => step(),
      async buy({ productid, username }) {
        await decide()
        const transactionIdentifier = String(1000 + charges.size + unfinished.length * 10_000)
        const transaction = { transactionIdentifier, receipt: `${productid}/${transactionIdentifier}`, username }
        unfinished.push(transaction)
        charge(username)
        return told(transaction)
      },
      unfinishedTransactions: async () => [...unfinished],
      async finishTransaction({ transactionIdentifier: id }) {
        step()
        if (happens(0.2)) throw new Error('Not now')
        unfinished = unfinished.filter(({ transactionIdentifier }) => transactionIdentifier !== id)
      },
    },
  ],
}

/** Lets time pass until it has happened, or until nothing is left to happen. */
async function until(done: () => boolean): Promise<void> {
  for (let idle = 0; idle < 5 && !done(); idle = vi.getTimerCount() ? 0 : idle + 1) {
    vi.advanceTimersToNextTimer()
    await new Promise(setImmediate)
  }
}

async function finished(run: Promise<unknown>): Promise<void> {
  let isOver = false
  void run.catch(() => undefined).finally(() => (isOver = true))
  await until(() => isOver || !isRunning)
}

async function restart(): Promise<void> {
  isRunning = false
  await until(() => false)
  isRunning = true
  relaunch('pages/home/home')
  await finished(settlePayments())
}

/** Orders something; the answer is where to pay for it. */
async function order(): Promise<string> {
  const item = PACKAGES[Math.floor(random() * PACKAGES.length)]!
  const isMembership = ['1001', '6001', '7001'].includes(item.packageType)
  vi.mocked(isIosDevice).mockReturnValue(random() < 0.5)
  let url = ''
  const placed = orderPackage(
    { packageId: String(item.id), payPriceFen: item.payPrice, packageType: item.packageType, productId: item.productId },
    isMembership ? { plan: 'year', level: 1, payReturnScene: 'membershipUpgrade' } : { orderType: 'recharge' },
  )
  await finished(placed.then(({ cashierUrl }) => (url = cashierUrl)))
  return isRunning ? url : ''
}

/** A purchase as a user makes it: hasty, and at it again when it does not work. */
async function payAt(url: string): Promise<void> {
  openPage(url)
  const page = currentPage()!
  const cashier = readCashierQuery(page.query)
  const scope = effectScope()
  const { state, pay } = scope.run(() =>
    usePayment(cashier, () => void completeCashierPayment(cashier, page).catch(() => undefined)),
  )!
  const press = () => void pay(() => payByChannel(cashier.appleProductId ? 'apple' : 'wechat', cashier)).catch(() => undefined)
  for (let attempt = 0; attempt < 4 && state.value !== 'paid' && isRunning; attempt++) {
    press()
    press()
    await until(() => state.value !== 'busy' || !isRunning)
  }
  await until(() => currentPage() !== page || !isRunning || random() < 0.05)
  scope.stop()
}

test('whatever goes wrong, nobody pays twice or for nothing', { timeout: 60_000 }, async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  vi.stubGlobal('phoneShell', { payments: services })
  const write = storage.set
  vi.spyOn(storage, 'set').mockImplementation((key, value) => (step(), write(key, value)))
  setPageRoutes(PAGE_ROUTES)
  startApp()
  const account = createAccount('13900000000')
  trouble = 0
  storage.set('authToken', openSession(account))
  storage.set('clientInfo', { clientAccountId: account.id })

  trouble = 1
  for (let i = 0; i < COUNT; i++) {
    const url = await order()
    // After a restart the user may come back to the same cashier.
    for (let visits = 0; url && visits < 3; visits++) {
      await payAt(url)
      if (isRunning && random() < 0.9) break
      await restart()
    }
    if (!isRunning) await restart()
  }
  trouble = 0
  vi.mocked(isIosDevice).mockReturnValue(true)
  await restart()

  const paid = [...orders.values()].filter(({ status }) => status === 'paid')
  expect(paid.length).toBeGreaterThan(COUNT / 2)
  expect([...charges].filter(([, times]) => times > 1)).toEqual([])
  expect([...charges.keys()].sort()).toEqual(paid.map(({ id }) => id).sort())
  expect(paid.filter(({ isDelivered }) => !isDelivered)).toEqual([])
  expect(unfinished).toEqual([])
  expect(ownOrders().filter(({ paidAt, membership, transaction }) => transaction ?? (paidAt && membership))).toEqual([])

  const beans = paid.filter(({ bought }) => bought?.packageType === '0001')
  expect((await getWallet()).balance).toBe(beans.reduce((sum, { price, bought }) => sum + price + (bought!.bonusPrice ?? 0), 0))
})
