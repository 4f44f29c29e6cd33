import { AsyncLocalStorage } from 'node:async_hooks'
import { effectScope } from 'vue'
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { generateConversationFile } from '@/api/conversations'
import type { MembershipOpenRequest } from '@/api/payments'
import { exchangeQuotaTokens } from '@/api/quota'
import { searchOutreachEnterprises, sendOutreachInvitations } from '@/api/smsOutreach'
import { getWallet, packageOf } from '@/api/wallet'
import { apiBaseUrl } from '@/core/config'
import { currentIdentity } from '@/core/identity'
import { PAGE_ROUTES } from '@/core/routes'
import { isLoggedIn } from '@/core/session'
import { clearSessionState } from '@/core/sessionLife'
import { keepIdentity } from '@/features/identity/ownIdentity'
import { readCashierQuery } from '@/features/payments/cashierQuery'
import { ownOrders } from '@/features/payments/orders'
import { orderPackage } from '@/features/payments/orderPackage'
import { payWithBeans } from '@/features/payments/payWithBeans'
import { settlePayments } from '@/features/payments/settle'
import { reportsOf } from '@/features/payments/ownReports'
import { reportOffersOf } from '@/features/payments/reportOffers'
import { useCreditReport } from '@/packageCredit/pages/creditDetail/parts/useCreditReport'
import { completeCashierPayment } from '@/pages/pay/parts/completePayment'
import { payByChannel } from '@/pages/pay/parts/payByChannel'
import { usePayment } from '@/pages/pay/parts/usePayment'
import { startApp } from '@/platform/app'
import { isIosDevice } from '@/platform/device'
import { confirm } from '@/platform/feedback'
import { TransportError, type HttpRequest } from '@/platform/http'
import type { AppleTransaction, PaymentService } from '@/platform/native/shell'
import { currentPage, goBack, openPage, relaunch, setPageRoutes } from '@/platform/pages'
import { pause } from '@/platform/pause'
import { storage } from '@/platform/storage'
import { randomFrom } from './agent/line'
import { offer } from './agent/offers'
import { REGISTER, type Company } from './agent/register'
import agent from './api/agent'
import creditReports from './api/creditReports'
import identities, { identitiesOf, type Identity } from './api/identity'
import payments from './api/payments'
import quota from './api/quota'
import sessions from './api/session'
import smsOutreach from './api/smsOutreach'
import wallet from './api/wallet'
import { orders, reportRights } from './orders'
import { PACKAGES, type PackageRow } from './packages'
import { createServer } from './server'
import { book, movementsOf } from './wallet'
import { createAccount, openSession } from './world'

vi.mock('@/platform/device', async original => ({ ...(await original<object>()), isIosDevice: vi.fn() }))
vi.mock('@/platform/feedback', () => ({
  showToast: () => {},
  showOverlay(_text: string, stop: () => void) {
    const stopping = happens(0.05) ? setTimeout(stop, random() * 30_000) : undefined
    return () => clearTimeout(stopping)
  },
  confirm: vi.fn(async () => true),
}))
vi.mock('@/features/payments/orders', async original => {
  const orders = await original<typeof import('@/features/payments/orders')>()
  // Nobody waits for it who could hear that the app was closed.
  return {
    ...orders,
    onceRead: (run: () => unknown) =>
      orders.onceRead(() =>
        Promise.resolve()
          .then(run)
          .catch(() => undefined),
      ),
  }
})
vi.mock('@/core/shareRun', async original => {
  const { shareRun } = await original<typeof import('@/core/shareRun')>()
  return { shareRun: (key: string, ...rest: [never]) => shareRun(`${(runs.getStore() ?? app).id} ${key}`, ...rest) }
})
vi.mock('@/platform/http', async original => ({
  ...(await original<object>()),
  sendHttp: (request: HttpRequest) => send(request),
}))

const random = randomFrom(7)
const server = createServer([agent, creditReports, identities, payments, quota, sessions, smsOutreach, wallet])

/** How often something goes wrong; 0 in the end, when every debt has to be settled. */
let trouble = 1
const happens = (chance: number): boolean => random() < chance * trouble

/** Each run of the app knows what belongs to it: after a restart the last one may still wait for answers. */
const runs = new AsyncLocalStorage<{ id: number; isClosed: boolean }>()
let app = { id: 0, isClosed: false }
const inApp = <T>(work: () => T): T => runs.run(app, work)
/** Between any two steps the phone may close the app. What still runs of it then changes nothing any more. */
function step(): void {
  if (happens(0.01)) app.isClosed = true
  if ((runs.getStore() ?? app).isClosed) throw new Error('The app was closed')
}

/** How long a server takes that has much to do. */
const busyFor = () => 30_000 + random() * 60_000

async function send({ url, method, headers, data }: HttpRequest) {
  step()
  if (url.endsWith('/member/open/wechat'))
    openings.push({ order: (data as MembershipOpenRequest).orderId, holder: currentIdentity().identityId })
  if (happens(0.05)) throw new TransportError('request:fail lost on the way')
  const request = () =>
    server.request(url.slice(apiBaseUrl.length), { method, headers, body: data ? JSON.stringify(data) : undefined })
  const isBusy = method === 'POST' && happens(0.1)
  if (method === 'POST' && happens(0.1)) {
    // The server goes on with what the phone gives up.
    void pause(isBusy ? busyFor() : random() * 4000).then(request)
    throw new TransportError('request:fail line dropped')
  }
  if (isBusy) await pause(busyFor())
  const answer = await request()
  const body = await answer.json()
  const { prepayid } = JSON.parse(body.data?.displayContent ?? '{}')
  if (prepayid) prepared.set(prepayid, (data as { id: string }).id)
  if (happens(0.1)) await pause(random() * 5000)
  step()
  if (happens(0.05)) throw new TransportError('request:fail answer lost')
  if (happens(0.02)) return { statusCode: 502, headers: {}, data: { code: 502 } }
  return { statusCode: answer.status, headers: {}, data: body }
}

/** For whom the phone has asked to open memberships. */
const openings: { order: string; holder: string }[] = []

/** What WeChat knows the orders by. */
const prepared = new Map<string, string>()

/** Everything that somebody has ever wanted once; payments belong to the wish that they began with. */
let wish = 0
/** Who is to have the membership that is wanted. */
let holder: Identity | undefined
const charges: { order: string; wish: number; holder?: Identity }[] = []

/** Has the server act for another identity, as if it was chosen on another phone. */
function chooseIdentity(chosen = identitiesOf(account)[Math.floor(random() * 3)]!): void {
  for (const one of identitiesOf(account)) one.currentSelected = one === chosen ? 0 : 1
}

/** The user looks for their password, or changes their mind. */
async function decide(): Promise<void> {
  step()
  if (happens(0.2)) chooseIdentity()
  if (happens(0.15)) await pause(random() * 90_000)
  if (happens(0.2)) throw new Error('payment cancelled')
}

/** What the phone's services tell the app: the truth, at once, late or never, or that it failed. */
async function told<T>(result: T): Promise<T> {
  if (happens(0.15)) await pause(random() * 60_000)
  if (happens(0.1)) await new Promise(() => {})
  if (happens(0.05)) throw new Error('No answer')
  if (happens(0.05)) clearSessionState()
  step()
  return result
}

let unfinished: AppleTransaction[] = []

const services: PaymentService = {
  async payWithWechat({ prepayid }) {
    const charge = { order: prepared.get(prepayid!)!, wish, holder }
    await decide()
    if (charges.some(({ order }) => order === charge.order)) throw new Error('It is paid')
    charges.push(charge)
    const tellServer = () => server.request(`/payment-services/wechat/${prepayid}`, { method: 'POST' })
    if (happens(0.15)) void pause(random() * 60_000).then(tellServer)
    else await tellServer()
    return told(undefined)
  },
  channels: async () => [
    {
      id: 'appleiap',
      requestProduct: async () => step(),
      async buy({ productid, username }) {
        const charge = { order: username, wish, holder }
        await decide()
        // Apple's own question goes with the app.
        step()
        const transactionIdentifier = String(1000 + charges.length)
        const transaction = { transactionIdentifier, receipt: `${productid}/${transactionIdentifier}`, productid }
        unfinished.push(happens(0.5) ? transaction : { ...transaction, username })
        charges.push(charge)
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
  await until(() => isOver || app.isClosed)
}

async function restart(): Promise<void> {
  app.isClosed = true
  // What it still waits for ends with it: all runs share the memory of the modules.
  await vi.advanceTimersByTimeAsync(5000)
  app = { id: app.id + 1, isClosed: false }
  relaunch('pages/home/home')
  await finished(inApp(settlePayments))
}

/** Keeps two companies. */
const account = createAccount('13600000000')

/** `storage.set` as it is, which no trouble keeps from working. */
const write = storage.set
function signIn(user = account): void {
  write('authToken', openSession(user))
  write('clientInfo', { clientAccountId: user.id })
}

/** The app is there again, with the same user; somebody else may have had the phone meanwhile. */
async function comeBack(): Promise<void> {
  if (app.isClosed) await restart()
  if (isLoggedIn()) return
  if (random() < 0.3) {
    signIn(createAccount(`139${wish}`))
    await finished(inApp(settlePayments))
    clearSessionState()
  }
  signIn()
  await finished(inApp(settlePayments))
  if (app.isClosed) await comeBack()
}

/** Orders something; the answer is where to pay for it, or what the user is told instead. */
async function order(item: PackageRow): Promise<{ url?: string; problem?: string }> {
  const isMembership = ['1001', '6001', '7001'].includes(item.packageType)
  vi.mocked(isIosDevice).mockReturnValue(item.id % 2 > 0)
  let answer = {}
  const placed = inApp(async () => {
    if (holder) await keepIdentity(holder)
    return orderPackage(
      {
        packageId: String(item.id),
        payPriceFen: item.payPrice,
        packageType: item.packageType,
        productId: item.productId,
        holder,
      },
      isMembership ? { plan: 'year', level: 1, payReturnScene: 'membershipUpgrade' } : { orderType: 'recharge' },
      new AbortController().signal,
    )
  })
  await finished(
    placed.then(
      ({ cashierUrl: url }) => (answer = { url }),
      ({ message: problem }) => (answer = { problem }),
    ),
  )
  return answer
}

/** A purchase as a user makes it: hasty, and at it again when it does not work. Answers whether they have seen it succeed. */
async function payAt(url: string): Promise<boolean> {
  openPage(url)
  const page = currentPage()!
  const cashier = readCashierQuery(page.query)
  const scope = effectScope()
  const { state, pay } = scope.run(() =>
    usePayment(cashier, () => void completeCashierPayment(cashier, page).catch(() => undefined)),
  )!
  const payOnPhone = () => payByChannel(cashier.appleProductId ? 'apple' : 'wechat', cashier)
  const press = () => void inApp(() => pay(payOnPhone)).catch(() => undefined)
  for (let attempt = 0; attempt < 4 && state.value !== 'paid' && !app.isClosed && isLoggedIn(); attempt++) {
    press()
    press()
    const isHasty = happens(0.1)
    await until(() => state.value !== 'busy' || app.isClosed || (isHasty && random() < 0.3))
    if (isHasty) break
  }
  if (state.value === 'paid' && happens(0.1)) {
    // They have hardly seen the word of it.
    await vi.advanceTimersByTimeAsync(500 * random())
    app.isClosed = true
    return false
  }
  await until(() => currentPage() !== page || app.isClosed || random() < 0.05)
  scope.stop()
  if (currentPage() === page) goBack()
  return state.value === 'paid'
}

/** Somebody wants a thing once, and orders it until they see it paid or give up. */
async function buyOnce(item: PackageRow): Promise<void> {
  wish++
  const [person, ...companies] = identitiesOf(account)
  holder = { 1001: person, 7001: person, 6001: companies[wish % 2] }[item.packageType]
  for (let tries = 0; tries < 4; tries++) {
    await comeBack()
    const { url, problem } = await order(item)
    if (problem?.includes('已支付') || (url && !app.isClosed && (await payAt(url)))) return
  }
}

/**
 * Somebody wants a thing for beans. They wait for the server or go on before, have the app closed at any time, and buy at once again
 * until they have seen that it is paid; whoever is asked whether to pay once more mostly says no.
 */
async function spendOnce(price: number, send: () => Promise<unknown>): Promise<void> {
  const spent = () => movementsOf(account).filter(movement => movement.price < 0).length
  const before = spent()
  const offerBeans = () => book(account, '金豆充值', 100_000)
  wish++
  let [isSeen, agreed] = [false, 0]
  vi.mocked(confirm).mockImplementation(async ({ title }) => {
    isSeen ||= title === '上次的支付已成功'
    const agrees = !isSeen && random() < 0.2
    if (agrees) agreed++
    return agrees
  })
  for (let tries = 0; tries < 8 && !isSeen; tries++) {
    if (app.isClosed) await restart()
    if (!isLoggedIn()) signIn()
    openPage('packageWorkPlan/pages/companyDirectory/companyDirectory')
    const isHasty = random() < 0.3
    let isOver = false
    const run = app
    const pay = () =>
      payWithBeans({ goods: `wish ${wish}`, price, offerBeans, send }).then(paid => (isSeen ||= !!paid && !run.isClosed))
    void inApp(() => pay().catch(() => undefined)).finally(() => (isOver = true))
    await until(() => isOver || app.isClosed || (isHasty && random() < 0.1))
    goBack()
  }
  await until(() => false)
  expect(spent() - before).toBeLessThanOrEqual(1 + agreed)
  if (isSeen) expect(spent()).toBeGreaterThan(before)
}

const reportOffers = reportOffersOf(
  PACKAGES.filter(({ packageType }) => packageType === '2001').map(row => packageOf({ ...row })),
)
const reportCharges = () => movementsOf(account).filter(({ title }) => reportOffers.some(({ name }) => name === title)).length
/** How often the user was told that a report may cost them once more. */
const warnings = () => vi.mocked(confirm).mock.calls.filter(([{ title }]) => title === '上次的结果没有收到').length

const ownReports = ({ enterpriseEsId: esId, enterpriseName: name }: Company) =>
  reportsOf({ accountId: String(account.id), esId, name })

/** Shows the credit page of a company, now by its id and now by its name, and may leave it at any time. */
async function visitCreditPage({ enterpriseEsId: esId, enterpriseName: name }: Company): Promise<void> {
  openPage('packageCredit/pages/creditDetail/creditDetail')
  const scope = effectScope()
  const { bought, checkOrder, payCreditReportWithBeans } = scope.run(() =>
    useCreditReport({
      company: { name, esId: random() < 0.5 ? esId : '' },
      openBeanSheet: () => book(account, '金豆充值', 100_000),
      scrollToBeanCard() {},
      openReport() {},
    }),
  )!
  const [order] = bought.value.orders
  const press = () => (order ? checkOrder(order) : payCreditReportWithBeans(reportOffers[wish % 2]!))
  const isHasty = happens(0.3)
  let isOver = false
  void inApp(() => Promise.all([press(), press()])).then(() => (isOver = true))
  await until(() => isOver || app.isClosed || (isHasty && random() < 0.1))
  if (happens(0.05)) clearSessionState()
  goBack()
  scope.stop()
}

/** Somebody wants a report, and comes back until they see it or give up. */
async function buyReport(company: Company): Promise<void> {
  const [charges, warned, last] = [reportCharges(), warnings(), ownReports(company).report?.url]
  for (let visits = 0; visits < 4; visits++) {
    await comeBack()
    if (ownReports(company).report?.url !== last) break
    await visitCreditPage(company)
  }
  await until(() => false)
  expect(reportCharges() - charges).toBeLessThanOrEqual(1 + warnings() - warned)
}

beforeAll(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  vi.stubGlobal('phoneShell', { payments: services })
  vi.spyOn(storage, 'set').mockImplementation((key, value) => (step(), write(key, value)))
  setPageRoutes(PAGE_ROUTES)
  startApp()
  signIn()
})
beforeEach(() => void (trouble = 1))

test('whatever goes wrong, nobody pays twice or for nothing', { timeout: 60_000 }, async () => {
  for (let i = 0; i < 350; i++) await buyOnce(PACKAGES[Math.floor(random() * PACKAGES.length)]!)
  trouble = 0
  await comeBack()
  await until(() => false)
  vi.mocked(isIosDevice).mockReturnValue(true)
  for (const identity of identitiesOf(account)) {
    chooseIdentity(identity)
    await restart()
  }

  const paid = [...orders.values()].filter(({ status }) => status === 'paid')
  expect(paid.length).toBeGreaterThan(200)
  expect(charges.map(({ order }) => order).sort()).toEqual(paid.map(({ id }) => id).sort())
  expect(charges.filter((charge, i) => charges.findIndex(({ wish }) => wish === charge.wish) < i)).toEqual([])
  expect(paid.filter(({ isDelivered }) => !isDelivered)).toEqual([])
  const holderOf = (id: string) => String(charges.find(({ order }) => order === id)?.holder?.identityId)
  expect(openings.filter(({ order, holder }) => holder !== holderOf(order))).toEqual([])
  expect(unfinished).toEqual([])
  expect(ownOrders().filter(({ paidAt, membership, transaction }) => transaction ?? (paidAt && membership))).toEqual([])

  const beans = paid.filter(({ bought }) => bought?.packageType === '0001')
  expect((await getWallet()).balance).toBe(beans.reduce((sum, { price, bought }) => sum + price + (bought!.bonusPrice ?? 0), 0))
})

test('whatever goes wrong, beans are taken once for each thing', { timeout: 60_000 }, async () => {
  trouble = 0
  const found = await searchOutreachEnterprises({ pageNo: 1, pageSize: 2 })
  trouble = 1
  const work = (type: string) => () => {
    offer(account, 'talk', { bizType: type, name: type, price: 600 })
    return generateConversationFile({ memoryId: 'talk', type })
  }
  const ids = found.list.map(({ id }) => id)
  const things: [price: number, send: () => Promise<unknown>][] = [
    [500, () => exchangeQuotaTokens(500)],
    [200, () => sendOutreachInvitations(ids, { industries: [] })],
    [9800, () => generateConversationFile({ memoryId: 'talk', type: '47', name: '恒锐铝业' })],
    [600, work('9')],
    [600, work('12')],
  ]
  for (let i = 0; i < 60; i++) await spendOnce(...things[i % things.length]!)
  vi.mocked(confirm).mockImplementation(async () => true)
})

test(
  'whatever goes wrong, credit reports are paid for as often as the user agrees, and found again',
  { timeout: 60_000 },
  async () => {
    Object.assign(reportRights(account), { basic: 0, premium: 0 })
    const before = reportCharges()
    const companies = REGISTER.slice(0, 12)
    for (wish = 0; wish < 120; wish++) await buyReport(companies[wish % companies.length]!)
    trouble = 0
    await comeBack()
    const found = companies.flatMap(company => {
      const { report, archive } = ownReports(company)
      return [report!, ...archive]
    })
    expect(found.length).toBeGreaterThan(80)
    expect(reportCharges() - before - found.length).toBeLessThanOrEqual(warnings())
  },
)
