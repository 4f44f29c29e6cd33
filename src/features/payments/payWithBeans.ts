import { getWallet } from '@/api/wallet'
import { isAnswered } from '@/core/answer'
import { beanText } from '@/core/money'
import { session } from '@/core/session'
import { whileLoading, whileSending } from '@/core/waiting'
import { translateText } from '@/i18n'
import { confirm } from '@/platform/feedback'
import { pause } from '@/platform/pause'
import { dropPayment, keepPayment, lastPayment, type BeanPayment } from './beanPayments'
import { hasJustPaid, NO_ROOM, onceRead } from './orders'

const ASK_EVERY_MS = 1200
const PATIENT = 5

/** Reads the wallet until `isExpected`, a few times at most; answers what it held last, if it could be read. */
export async function awaitBalance(isExpected: (balance: number) => boolean, mostQuestions: number): Promise<number | undefined> {
  for (let asked = 1; ; asked++) {
    const wallet = await getWallet(true).catch(() => undefined)
    if ((wallet && isExpected(wallet.balance)) || asked >= mostQuestions) return wallet?.balance
    await pause(ASK_EVERY_MS)
  }
}

/** Thrown when nobody can tell whether the beans have gone. */
export const UNSURE_PAYMENT = { message: '网络异常，请先查看金豆余额，以免重复支付' }

/** Something that costs beans; all amounts in hundredths of a bean. */
interface BeanPurchase<T> {
  /** Tells it from all else that the account may buy. Left out where the caller keeps a record of its own. */
  goods?: string
  /** The server has yet to make it when it answers. The payment stays known for as long as that may take, over a restart too. */
  comesLater?: boolean
  price: number
  /** The wallet holds too little. */
  offerBeans: (balance: number) => unknown
  /** The user's last word, where the page has not asked for it. */
  isWanted?: (balance: number) => Promise<boolean | undefined>
  /** Asks the server for what is paid for, and with that pays. */
  send: () => Promise<T>
  /** What covers the page meanwhile. */
  during?: string
}

/** Whether the user wants it, though they may have paid for the same without knowing. */
async function isWantedAgain(goods: string, balance: number, comesLater: boolean): Promise<boolean | undefined> {
  const last = lastPayment(goods, balance)
  if (!last) return true
  const { isDone } = last
  const amounts = { count: beanText(last.price), before: beanText(last.balance), now: beanText(balance) }
  const isWanted = await confirm({
    title: isDone ? '上次的支付已成功' : '上次的结果没有收到',
    text: isDone
      ? translateText('{count} 金豆已经扣除，无需重复支付。还要再买一次吗？', amounts)
      : translateText('上次支付的 {count} 金豆可能还在处理：当时余额 {before}，现在 {now}。仍要再次支付吗？', amounts),
    confirmText: isDone ? '再买一次' : '再次支付',
    cancelText: '取消',
  })
  if (isDone && isWanted !== undefined && !comesLater) dropPayment(last)
  return isWanted
}

/** Has the server do it. Whatever becomes of the answer or the app, the payment is known. */
async function pay<T>(payment: BeanPayment, send: () => Promise<T>): Promise<{ answer?: T }> {
  const { accountId, goods, price, balance } = payment
  const note = (news?: Partial<BeanPayment>) => !goods || !price || keepPayment({ ...payment, ...news })
  if (!note()) {
    dropPayment(payment)
    throw NO_ROOM
  }
  try {
    const answer = await send()
    note({ isDone: true })
    return { answer }
  } catch (failure) {
    const isRefused = isAnswered(failure) || failure === NO_ROOM
    if (isRefused) dropPayment(payment)
    if (isRefused || !price) throw failure
    const rest = balance - price
    const left = await awaitBalance(held => held <= rest, PATIENT)
    // The server may still be at work on it.
    if (left === undefined || left > rest || accountId !== session.accountId) throw UNSURE_PAYMENT
    note({ isDone: true })
    return {}
  }
}

/** Undefined when the user no longer waits. Rejects with a word to them when the wallet cannot be read. */
export const readBalance = (price = 0, mostQuestions = 1): Promise<number | undefined> =>
  whileLoading(async () => {
    const balance = await awaitBalance(held => held >= price, mostQuestions)
    if (balance === undefined) throw { message: '获取用户信息失败' }
    return balance
  }, '处理中...')

/**
 * Pays with beans. Undefined when nothing was paid, and when the user has stopped waiting: then they are told how it ended before they
 * pay for the same again. The server's answer may be lost on the way back: when the beans have gone, it counts as done, without an
 * `answer`.
 */
export async function payWithBeans<T>({
  goods = '',
  comesLater = false,
  price,
  offerBeans,
  isWanted,
  send,
  during = '提交中...',
}: BeanPurchase<T>): Promise<{ answer?: T } | undefined> {
  let balance = await readBalance(price, hasJustPaid() ? PATIENT : 1)
  if (balance === undefined || !(await isWantedAgain(goods, balance, comesLater))) return undefined
  if (balance < price) return void offerBeans(balance)
  if (isWanted) {
    balance = (await isWanted(balance)) ? await readBalance() : undefined
    if (balance === undefined) return undefined
  }
  const payment: BeanPayment = { accountId: session.accountId, goods, price, balance, time: Date.now() }
  const paid = await whileSending(() => pay(payment, send), during)
  if (paid && goods && !comesLater) onceRead(() => dropPayment(payment))
  return paid
}
