import { getWallet } from '@/api/wallet'
import { fieldsOf } from '@/core/answer'
import { pause } from '@/platform/pause'

const ASK_EVERY_MS = 1200

/** Reads the wallet until `isExpected`, a few times at most; answers what it held last, if it could be read. */
export async function awaitBalance(isExpected: (balance: number) => boolean, mostQuestions: number): Promise<number | undefined> {
  for (let asked = 1; ; asked++) {
    const wallet = await getWallet(true).catch(() => undefined)
    if ((wallet && isExpected(wallet.balance)) || asked >= mostQuestions) return wallet?.balance
    await pause(ASK_EVERY_MS)
  }
}

/**
 * Sends a request that costs beans. Its answer may be lost on the way back: then the wallet tells whether the beans are gone, and
 * the request counts as done. Nobody is to pay again for it.
 */
export async function spendBeans<T>(price: number, send: () => Promise<T>): Promise<T | undefined> {
  const before = await awaitBalance(() => true, 1)
  try {
    return await send()
  } catch (failure) {
    const isRefused = fieldsOf(failure).code !== undefined
    if (isRefused || before === undefined || !price) throw failure
    const balance = await awaitBalance(() => true, 5)
    if (balance === undefined) throw { message: '网络异常，请先查看金豆余额，以免重复支付' }
    if (balance > before - price) throw failure
    return undefined
  }
}
