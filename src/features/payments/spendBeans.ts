import { getWallet } from '@/api/wallet'
import { fieldsOf } from '@/core/answer'
import { pause } from '@/platform/pause'

const ASK_EVERY_MS = 1000
const MOST_QUESTIONS = 5

async function balanceNow(): Promise<number | undefined> {
  for (let asked = 0; asked < MOST_QUESTIONS; asked++) {
    const wallet = await getWallet(true).catch(() => undefined)
    if (wallet) return wallet.balance
    await pause(ASK_EVERY_MS)
  }
  return undefined
}

/**
 * Sends a request that costs beans. Its answer may be lost on the way back: then the wallet tells whether the beans are gone, and
 * the request counts as done. Nobody is to pay again for it.
 */
export async function spendBeans<T>(price: number, send: () => Promise<T>): Promise<T | undefined> {
  const before = await getWallet(true).catch(() => undefined)
  try {
    return await send()
  } catch (failure) {
    const isRefused = fieldsOf(failure).code !== undefined
    if (isRefused || !before || !price) throw failure
    const balance = await balanceNow()
    if (balance === undefined) throw { message: '网络异常，请先查看金豆余额，以免重复支付' }
    if (balance > before.balance - price) throw failure
    return undefined
  }
}
