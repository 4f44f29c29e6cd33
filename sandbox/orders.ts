import { PACKAGES, type PackageRow } from './packages'
import { raiseQuota } from './quota'
import { identitiesOf } from './api/identity'
import { book } from './wallet'
import { perAccount, type Account } from './world'

export interface Order {
  id: string
  account: Account
  /** In fen. */
  price: number
  /** None when the user chose a number of beans. */
  bought?: PackageRow
  createdAt: number
  status: 'waiting' | 'paid'
  /** What it paid for has been handed out. */
  isDelivered: boolean
  /** How many times the standard AI quota its membership gives. */
  increaseMultiple?: number
}

const LIFETIME = 7_200_000
/** Who holds each kind of membership; an entrepreneur's begins with their certification. */
const HOLDERS: Record<string, string> = { 1001: 'PERSON', 6001: 'COMPANY', 7001: '' }

export const orders = new Map<string, Order>()

export const createOrder = (account: Account, price: number, bought?: PackageRow): Order => {
  const order: Order = {
    id: String(880_000_001 + orders.size),
    account,
    price,
    bought,
    createdAt: Date.now(),
    status: 'waiting',
    isDelivered: false,
  }
  orders.set(order.id, order)
  return order
}

export const ownOrder = (account: Account, id: unknown): Order | undefined => {
  const order = orders.get(String(id))
  return order?.account === account ? order : undefined
}

export const packageOfId = (id: unknown): PackageRow | undefined => PACKAGES.find(row => row.id === Number(id))

/** Credit reports that an account has paid for and not drawn yet. */
export const reportRights = perAccount(() => ({ basic: 0, premium: 0 }))

export function problemWith(order: Order | undefined): string | undefined {
  if (!order) return '订单不存在'
  if (order.status === 'paid') return '订单已支付，请勿重复支付'
  return Date.now() - order.createdAt > LIFETIME ? '订单已过期，请重新下单' : undefined
}

/** Takes the payment and hands out what it is for. Memberships wait until the app opens them. */
export function pay(order: Order): void {
  order.status = 'paid'
  const { account, bought, price } = order
  if (bought && bought.packageType in HOLDERS) return
  if (!bought || bought.packageType === '0001') book(account, '金豆充值', price + (bought?.bonusPrice ?? 0))
  if (bought?.report) reportRights(account)[bought.report]++
  order.isDelivered = true
}

/** The order alone says which membership it is. False when it paid for none. */
export function openMembership(order: Order): boolean {
  const { bought, status } = order
  if (status !== 'paid' || !bought || !(bought.packageType in HOLDERS)) return false
  if (order.isDelivered) return true
  const identities = identitiesOf(order.account).filter(({ identityType }) => identityType === HOLDERS[bought.packageType])
  const holder = identities.find(({ currentSelected }) => currentSelected === 0) ?? identities[0]
  const packageId = String(bought.id)
  if (holder && holder.packageId !== packageId) {
    order.increaseMultiple = 1.5
    raiseQuota(order.account, order.increaseMultiple)
  }
  // Whoever pays again before the end has the next year after it.
  const begins = holder?.packageId === packageId ? Math.max(Date.now(), Date.parse(holder.memberTime ?? '') || 0) : Date.now()
  if (holder) Object.assign(holder, { packageId, memberName: bought.name, memberTime: inAYear(begins) })
  order.isDelivered = true
  return true
}

const inAYear = (begins: number): string => new Date(begins + 365 * 86_400_000).toISOString().slice(0, 10)
