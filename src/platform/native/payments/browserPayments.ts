import { sendHttp } from '../../http'
import { pause } from '../../pause'
import { storage } from '../../storage'
import type { AppleTransaction, PaymentService } from '../shell'
import { playService } from '../standIn'

const TRANSACTIONS_KEY = 'platform:appleTransactions'
const LATE_MS = 8000

const server = import.meta.env.VITE_PAYMENT_URL

/** The user says how the payment ends, and whether the app hears of it. */
async function play<T>(title: string, succeed: () => T): Promise<Awaited<T>> {
  const endings = ['支付成功', '支付失败', '支付成功，稍后才通知应用', '支付成功，不通知应用'] as const
  const ending = await playService(title, [...endings], '取消支付')
  const result = await succeed()
  if (ending === 2) await pause(LATE_MS)
  if (ending === 3) await new Promise<never>(() => {})
  return result
}

const transactions = () => storage.get<AppleTransaction[]>(TRANSACTIONS_KEY) ?? []

/** Plays WeChat Pay and the App Store, for builds that name a server which takes such payments. */
export const browserPayments: PaymentService = {
  async payWithWechat({ prepayid, package: prepared = '' }) {
    if (!server) throw new Error('A browser cannot pay')
    await play('微信支付', async () => {
      const id = prepayid ?? prepared.replace('prepay_id=', '')
      const { statusCode } = await sendHttp({ url: `${server}/wechat/${id}`, method: 'POST' })
      if (statusCode !== 200) throw new Error('WeChat refused the payment')
    })
  },

  async channels() {
    if (!server) return []
    return [
      {
        id: 'appleiap',
        requestProduct: async productIds => productIds,
        buy: ({ productid, username }) =>
          play('App Store', () => {
            const transactionIdentifier = String(Date.now())
            const bought = { transactionIdentifier, receipt: `${productid}/${transactionIdentifier}`, productid, username }
            storage.set(TRANSACTIONS_KEY, [...transactions(), bought])
            return bought
          }),
        unfinishedTransactions: async () => transactions(),
        finishTransaction: async ({ transactionIdentifier: id }) =>
          storage.set(
            TRANSACTIONS_KEY,
            transactions().filter(({ transactionIdentifier }) => transactionIdentifier !== id),
          ),
      },
    ]
  },
}
