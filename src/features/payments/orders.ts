import type { MembershipOpenRequest } from '@/api/payments'
import type { Identity } from '@/core/identity'
import { session } from '@/core/session'
import type { AppleTransaction } from '@/platform/native/shell'
import { pause } from '@/platform/pause'
import { storage } from '@/platform/storage'

/** Outlives a sign-out: the money is gone, and the account will be back. */
const ORDERS_KEY = 'kept:paymentClaims'

const DAY = 86_400_000

/** Something that the user pays money for, from its order until all of it has been handed out. */
export interface Order {
  payOrderId: string
  /** Empty for a purchase through Apple that this phone knows no order of: it is whose the server accepts it from. */
  accountId: string
  /** When it was placed. */
  time: number
  /** What was ordered. A cashier that a link has opened does not know. */
  packageId?: string
  payPriceFen?: number
  /** What the cashier calls it. */
  name?: string
  /** The company whose credit file is to be verified for it. */
  esId?: string
  /** Who gets the membership: it is opened while they are in use. With it stands when the one ended that they had. */
  holder?: Identity & { memberTime?: string }
  /** The name of the company that it is for. */
  company?: string
  /** The App Store's name for it, as the server told it. */
  productId?: string
  /** The server takes no payment for it. */
  isRefused?: boolean
  /** What Apple has been asked to sell for it. */
  appleProductId?: string
  /** A purchase through Apple that the server has yet to accept. */
  transaction?: AppleTransaction
  /** A membership that has yet to be opened. */
  membership?: MembershipOpenRequest
  /** When the phone or the server has said that it is paid. */
  paidAt?: number
  /** The server knows of the payment, too: what it brings has come. */
  isBooked?: boolean
  /** The user has yet to hear of that. */
  isNews?: boolean
  /** The server has counted the verification that it pays for. */
  isCounted?: boolean
}

/** For how long an order counts. One whose payment nobody heard of is closed within a day, but Apple may tell of it later. */
function daysOf({ paidAt, appleProductId, transaction, esId, name = '', holder, membership }: Order): number {
  if (!paidAt && !appleProductId && !transaction) return 1
  // The holder may be in use again at any time.
  if (paidAt && holder && membership) return Infinity
  // A verification lasts for a month or a year, as its name says.
  return esId && !name.includes('月') ? 366 : 30
}
const isAlive = (order: Order): boolean => Date.now() - order.time < daysOf(order) * DAY

/** Nothing is paid for that would be forgotten with the app. */
export const NO_ROOM = { message: '手机存储空间不足，请先清理再支付' }

/** Orders of all accounts on this phone, the oldest first. */
export const allOrders = (): Order[] => (storage.get<Order[]>(ORDERS_KEY) ?? []).filter(isAlive)

export const ownOrders = (): Order[] => allOrders().filter(({ accountId }) => !accountId || accountId === session.accountId)

export const ownOrder = (id: string): Order | undefined => ownOrders().find(({ payOrderId }) => payOrderId === id)

/** What was bought may still be on its way, as beans to the wallet. */
export const hasJustPaid = (): boolean =>
  ownOrders().some(({ paidAt = 0, isBooked }) => !isBooked && Date.now() - paidAt < 60_000)

/** Runs once the user has had time to read what they are told now. Whoever closes the app before may not have seen it. */
export const onceRead = (run: () => unknown): void => void pause(1000).then(run)

/**
 * Adds to what is known of an order, in one step: the app may be closed after any. It stays with the account that placed it.
 * False when the phone cannot store it.
 */
export function noteOrder(payOrderId: string, news: Partial<Order>): boolean {
  const orders = allOrders()
  const known = orders.find(order => order.payOrderId === payOrderId)
  if (known) Object.assign(known, news)
  else orders.push({ payOrderId, accountId: session.accountId, time: Date.now(), ...news })
  return storage.set(ORDERS_KEY, orders)
}
