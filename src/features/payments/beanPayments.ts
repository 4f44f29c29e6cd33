import { REQUEST_TIMEOUT_MS } from '@/core/request'
import { session } from '@/core/session'
import { storage } from '@/platform/storage'

/** Outlives a sign-out: the beans are gone, and the account will be back. */
const PAYMENTS_KEY = 'kept:beanPayments'

const DAY = 86_400_000

/**
 * A payment in beans from the moment before the server is asked until the user has seen what came of it, or for a day where that takes
 * its time; amounts in hundredths.
 */
export interface BeanPayment {
  accountId: string
  /** What is paid for. While it stands here, the same is not bought again without a question. */
  goods: string
  price: number
  /** What the wallet held before. */
  balance: number
  time: number
  /** The beans are gone, and the user may not have heard of that. */
  isDone?: boolean
}

const allPayments = (): BeanPayment[] =>
  (storage.get<BeanPayment[]>(PAYMENTS_KEY) ?? []).filter(({ time }) => Date.now() - time < DAY)

const isSame = (one: BeanPayment, other: Pick<BeanPayment, 'accountId' | 'goods'>): boolean =>
  one.accountId === other.accountId && one.goods === other.goods

const keepOnly = (counts: (payment: BeanPayment) => boolean, ...added: BeanPayment[]): boolean =>
  storage.set(PAYMENTS_KEY, [...allPayments().filter(counts), ...added])

/** Keeps a payment in place of an older one for the same. False when the phone cannot store it. */
export const keepPayment = (payment: BeanPayment): boolean => keepOnly(known => !isSame(known, payment), payment)

/** Leaves a newer one for the same. */
export const dropPayment = (payment: BeanPayment): boolean =>
  keepOnly(known => !isSame(known, payment) || known.time !== payment.time)

/** The last one for it, if the user has yet to see how that ended. */
export const lastPayment = (goods: string, balance: number): BeanPayment | undefined =>
  allPayments().find(
    last =>
      isSame(last, { accountId: session.accountId, goods }) &&
      // No server is at it for longer.
      (last.isDone || balance !== last.balance || Date.now() - last.time < REQUEST_TIMEOUT_MS),
  )
