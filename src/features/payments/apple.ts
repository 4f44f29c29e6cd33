import { getPayOrder, sendAppleReceipt } from '@/api/payments'
import { MONEY } from '@/api/wallet'
import { accepted, answerMessage, isAnswered, textOf } from '@/core/answer'
import { session } from '@/core/session'
import { shareRun } from '@/core/shareRun'
import { showResultToast } from '@/core/toasts'
import { whileLoading, whileSending } from '@/core/waiting'
import { isIosDevice } from '@/platform/device'
import { showToast } from '@/platform/feedback'
import { paymentService } from '@/platform/native/payments'
import type { AppleChannel, AppleTransaction } from '@/platform/native/shell'
import { storage } from '@/platform/storage'
import { formatIapError } from './iapError'
import { allOrders, noteOrder, ownOrder } from './orders'

/** What the server accepted and Apple has yet to close: one id, and a list of further ones. */
export const IAP_PENDING_FINISH_TXID_KEY = 'qz_iap_pending_finish_txid'
const FURTHER_PENDING_KEY = 'kept:qz_iap_pending_finish_more'

const WORD_MS = 3000

const say = (text: string | null, duration = WORD_MS): void => {
  if (text) showToast({ text, duration })
}

const transactionIdOf = (transaction: AppleTransaction): string =>
  textOf(transaction.transactionIdentifier, transaction.transactionId, transaction.transactionid, transaction.transaction_id)

const receiptOf = (transaction: AppleTransaction): string =>
  textOf(transaction.receipt, transaction.transactionReceipt, transaction.receiptData, transaction.receipt_data)

let heldChannel: AppleChannel | undefined

export async function getAppleIapChannel(): Promise<AppleChannel> {
  heldChannel = (await paymentService().channels()).find(({ id }) => id === 'appleiap')
  if (!heldChannel) throw new Error('未获取到 apple iap 通道')
  return heldChannel
}

const pendingIds = (): string[] =>
  [storage.get(IAP_PENDING_FINISH_TXID_KEY), ...(storage.get<unknown[]>(FURTHER_PENDING_KEY) ?? [])]
    .map(id => textOf(id))
    .filter(Boolean)

function setPendingIds([first, ...further]: string[]): void {
  if (first) storage.set(IAP_PENDING_FINISH_TXID_KEY, first)
  else storage.remove(IAP_PENDING_FINISH_TXID_KEY)
  if (further.length) storage.set(FURTHER_PENDING_KEY, further)
  else storage.remove(FURTHER_PENDING_KEY)
}

/** Shells differ in what they know a transaction by. */
async function finishAppleTransaction(transaction: AppleTransaction | string, id: string): Promise<boolean> {
  const forms = [transaction, { transactionIdentifier: id }].filter(form => typeof form === 'object')
  for (const form of forms) {
    const finished = await heldChannel?.finishTransaction(form).then(
      () => true,
      () => false,
    )
    if (finished) return true
  }
  return false
}

async function finishAppleTransactionWithRetry(transaction: AppleTransaction | string, id: string, tries = 2): Promise<boolean> {
  for (let i = 0; i < tries; i++) {
    if (!(await finishAppleTransaction(transaction, id))) continue
    setPendingIds(pendingIds().filter(pending => pending !== id))
    return true
  }
  return false
}

/** Closes what an earlier purchase had to leave open. Never rejects. */
export async function finishPendingAppleTransaction(): Promise<void> {
  const ids = pendingIds()
  if (ids.length && !heldChannel) await getAppleIapChannel().catch(() => undefined)
  for (const id of ids) await finishAppleTransactionWithRetry(id, id)
}

/** Hands a purchase to the server, once. Until that accepts it, Apple's transaction stays open. */
export function redeemAppleTransaction(
  transaction: AppleTransaction,
  payOrderId: string,
): Promise<{ answer: unknown; isFinished: boolean }> {
  const transactionIdentifier = transactionIdOf(transaction)
  const redeem = async () => {
    const { accountId } = session
    noteOrder(payOrderId, { transaction })
    const proof = { transactionIdentifier, receipt: receiptOf(transaction) }
    const answer = accepted(await sendAppleReceipt(payOrderId, proof, transaction), MONEY)
    setPendingIds([...new Set([...pendingIds(), transactionIdentifier])])
    noteOrder(payOrderId, { accountId, transaction: undefined, paidAt: Date.now(), isNews: true })
    return { answer, isFinished: await finishAppleTransactionWithRetry(transaction, transactionIdentifier) }
  }
  return shareRun(`redeem ${transactionIdentifier}`, redeem, { once: true })
}

/** Apple does not always keep the number of the order: then the last one for which it was to sell this product counts. */
const orderIdOf = ({ username, productid }: AppleTransaction): string | undefined =>
  textOf(username) ||
  allOrders().findLast(
    ({ appleProductId, transaction, paidAt }) => appleProductId && appleProductId === productid && !transaction && !paidAt,
  )?.payOrderId

/** Notes the purchases that the app was closed over before it heard of them. */
export async function findAppleTransactions(): Promise<void> {
  const channel = heldChannel ?? (await getAppleIapChannel())
  const underWay = () => [...pendingIds(), ...allOrders().map(({ transaction = {} }) => transactionIdOf(transaction))]
  const known = underWay()
  const unfinished = await channel.unfinishedTransactions()
  known.push(...underWay())
  for (const transaction of unfinished) {
    const payOrderId = !known.includes(transactionIdOf(transaction)) && orderIdOf(transaction)
    if (!payOrderId) continue
    const accountId = allOrders().find(order => order.payOrderId === payOrderId)?.accountId ?? ''
    noteOrder(payOrderId, { accountId, transaction })
  }
}

/** Whether Apple has taken the money for an order, and the server does not know. */
export async function isHeldByApple(payOrderId: string): Promise<boolean> {
  if (isIosDevice()) await findAppleTransactions().catch(() => undefined)
  return !!ownOrder(payOrderId)?.transaction
}

/** True when the server has accepted the purchase; else the user has been told why not. */
export async function verifyAppleReceipt(transaction: AppleTransaction, payOrderId: string): Promise<boolean> {
  if (!transactionIdOf(transaction) || !receiptOf(transaction)) {
    say('未获取到支付凭证，请重试')
    return false
  }
  try {
    const redeemed = await whileSending(() => redeemAppleTransaction(transaction, payOrderId), '校验中...')
    if (!redeemed) return false
    showResultToast(redeemed.answer, redeemed.isFinished ? '支付成功，请等待到账' : '到账成功，交易完成中')
    return true
  } catch (failure) {
    if (isAnswered(failure)) say(answerMessage(failure, '校验失败，请联系客服'))
    else say(formatIapError(failure, '校验失败，请重试'))
    return false
  }
}

/** What the store says about a product that it does not offer. */
const PRODUCT_ERRORS: [RegExp, string][] = [
  [/不存在|invalid product/i, '当前内购商品未在 App Store Connect 中配置，或商品 ID 与后台不一致，请检查后重试'],
  [/订单信息失败/, '苹果内购商品编号无效或未在 App Store 配置，请确认后台套餐 productId 与商店一致'],
]

async function purchase(productId: string, payOrderId: string): Promise<boolean> {
  let fallback = '未获取到苹果支付通道'
  let transaction: AppleTransaction | undefined
  const prepare = async () => {
    const channel = await getAppleIapChannel()
    await findAppleTransactions().catch(() => undefined)
    transaction = ownOrder(payOrderId)?.transaction
    if (transaction) return { channel, isPaid: false }
    fallback = '获取商品信息失败'
    // Whatever became of an earlier attempt, Apple would take the money again.
    const { isPaid } = await getPayOrder(payOrderId)
    if (!isPaid) await channel.requestProduct([productId])
    return { channel, isPaid }
  }
  try {
    const prepared = await whileLoading(prepare, '加载中，请稍等...')
    if (!prepared) return false
    if (prepared.isPaid) return true
    if (!transaction) {
      fallback = '支付失败'
      noteOrder(payOrderId, { appleProductId: productId })
      // Apple's own sheet covers the app.
      transaction = await prepared.channel.buy({ productid: productId, username: payOrderId, manualFinishTransaction: true })
    }
  } catch (error) {
    const text = formatIapError(error, fallback)
    const known = fallback === '获取商品信息失败' && PRODUCT_ERRORS.find(([words]) => words.test(text ?? ''))
    say(known ? known[1] : text)
    return false
  }
  return verifyAppleReceipt(transaction, payOrderId)
}

/** Buys the product for the order and has the server accept it: true only then. An order is bought only once. */
export const requestApplePurchase = (productId: string, payOrderId: string): Promise<boolean> =>
  shareRun(`purchase ${payOrderId}`, () => purchase(productId, payOrderId))
