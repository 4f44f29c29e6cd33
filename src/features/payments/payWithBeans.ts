import { getWallet } from '@/api/wallet'
import { isAnswered } from '@/core/answer'
import { currentPage } from '@/platform/pages'
import { pause } from '@/platform/pause'
import { hasJustPaid } from './orders'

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
  price: number
  /** The wallet holds too little. */
  offerBeans: (balance: number) => unknown
  /** The user's last word, where the page has not asked for it. */
  isWanted?: (balance: number) => Promise<boolean | undefined>
  /** Asks the server for what is paid for, and with that pays. */
  send: () => Promise<T>
}

/**
 * Pays with beans; undefined when nothing was paid, as when the user has left the page before. The server's answer may be lost on
 * the way back: then the wallet tells whether the beans have gone, and it counts as done, without an `answer`. Nobody is to pay again
 * for it.
 */
export async function payWithBeans<T>({
  price,
  offerBeans,
  isWanted,
  send,
}: BeanPurchase<T>): Promise<{ answer?: T } | undefined> {
  const page = currentPage()
  let balance = await awaitBalance(held => held >= price, hasJustPaid() ? PATIENT : 1)
  if (balance === undefined) throw { message: '获取用户信息失败' }
  if (balance < price) return void offerBeans(balance)
  if (isWanted) {
    if (!(await isWanted(balance))) return undefined
    balance = (await awaitBalance(() => true, 1)) ?? balance
  }
  if (page !== currentPage()) return undefined
  try {
    return { answer: await send() }
  } catch (failure) {
    if (isAnswered(failure) || !price) throw failure
    // The server may still be at work on it.
    const rest = balance - price
    const left = await awaitBalance(held => held <= rest, PATIENT)
    if (left === undefined) throw UNSURE_PAYMENT
    if (left > rest) throw failure
    return {}
  }
}
