import {
  answerMessage,
  dataOf,
  fieldsOf,
  firstOf,
  isOk,
  numberOf,
  rowsOf,
  textOf,
  type Fields,
  type SuccessRule,
} from '@/core/answer'
import { endOfDay, localTime } from '@/core/dates'
import { httpGet, httpPost } from '@/core/request'

/** Where money is at stake only the numbers 200 and 0 tell of success. */
export const MONEY: SuccessRule = { zero: true, strict: true }

/** What lists of packages are asked for by. */
export const PACKAGE_TYPES = {
  beans: '0001',
  personalMembership: '1001',
  creditReport: '2001',
  fullReport: '2002',
  creditVerification: '5001',
  companyMembership: '6001',
  entrepreneurMembership: '7001',
} as const

export type PackageType = (typeof PACKAGE_TYPES)[keyof typeof PACKAGE_TYPES]

/** Something that the server sells; prices in fen. */
export interface RechargePackage {
  packageId: string
  packageType: string
  name: string
  payPriceFen: number
  marketPriceFen: number
  /** Beans on top, in hundredths. */
  bonus: number
  remark: string
  hot: boolean
  recommended: boolean
  /** The App Store's name for it, or empty. */
  productId: string
  /** What only some types of packages have. */
  fields: Fields
}

/** A product id of the App Store, or the empty text. */
export function validAppleProductId(value: unknown): string {
  const text = textOf(value)
  return /^[a-z][\w.-]*$/i.test(text) && text.includes('.') ? text : ''
}

const firstProductId = (...values: unknown[]): string => values.map(validAppleProductId).find(Boolean) ?? ''

export const appleProductIdOfPackage = (row: Fields): string =>
  firstProductId(
    row.productId,
    row.appleProductId,
    row.iapProductId,
    row.iosProductId,
    row.appleIapProductId,
    row.appStoreProductId,
  )

const isMarked = (flag: unknown): boolean => flag === true || (typeof flag !== 'boolean' && numberOf(flag) > 0)

export const packageOf = (row: Fields): RechargePackage => ({
  packageId: textOf(row.id) || textOf(row.packageId),
  packageType: textOf(row.packageType),
  name: textOf(row.name),
  payPriceFen: Math.round(numberOf(row.payPrice)),
  marketPriceFen: Math.round(numberOf(row.marketPrice)),
  bonus: Math.round(numberOf(row.bonusPrice)),
  remark: textOf(row.remark),
  hot: isMarked(row.hot),
  recommended: isMarked(firstOf(row.recommended, row.isRecommend)),
  productId: appleProductIdOfPackage(row),
  fields: row,
})

/** For payments by bank transfer; empty where the server names no account. */
export interface BankTransferInfo {
  accountName: string
  bankName: string
  accountNo: string
}

/** In the server's order. Silent: whoever asks tells the user why there are none. */
export async function listRechargePackages(
  packageType: PackageType | (string & {}),
): Promise<{ packages: RechargePackage[]; bankTransfer: BankTransferInfo }> {
  const answer = await httpGet('/pay/wallet-recharge-package/list', { packageType }, { silent: true, accept: MONEY })
  const { accountName, bankName, accountNo } = fieldsOf(fieldsOf(answer).common)
  return {
    packages: rowsOf(fieldsOf(answer).data)
      .map(packageOf)
      .filter(({ packageId }) => packageId),
    bankTransfer: { accountName: textOf(accountName), bankName: textOf(bankName), accountNo: textOf(accountNo) },
  }
}

interface RechargeOrder {
  payOrderId: string
  /** The App Store's name for what was ordered, or empty. */
  productId: string
}

/** `payPrice` in fen; without a package it buys that many hundredths of a bean. Silent: whoever orders tells the user. */
export async function createRechargeOrder(body: { packageId?: string; payPrice: number }): Promise<RechargeOrder> {
  const answer = await httpPost('/pay/wallet-recharge/create', body, { silent: true })
  const data = dataOf(answer)
  const payOrderId = textOf(data.payOrderId)
  if (!isOk(answer, MONEY) || !payOrderId) throw { message: answerMessage(answer, '创建充值订单失败', ['message', 'msg']) }
  const ordered = fieldsOf(data.package)
  const productId = firstProductId(
    data.appleProductId,
    data.iapProductId,
    data.productId,
    data.iosProductId,
    data.appleIapProductId,
    data.appStoreProductId,
    ordered.appleProductId,
    ordered.iapProductId,
    ordered.productId,
  )
  return { payOrderId, productId }
}

/** The user's gold beans, in hundredths. `silent`: the app asks by itself, perhaps again and again. */
export const getWallet = async (silent = false): Promise<{ balance: number }> => {
  const { balance } = dataOf(await httpGet('/pay/wallet/get', undefined, { silent: silent && 'wholly' }))
  return { balance: Math.max(0, Math.trunc(numberOf(balance))) }
}

/** What moved in the wallet; `price` in hundredths of a bean, below 0 for what was spent. */
interface WalletTransaction {
  id: string
  title: string
  createTime: string
  price: number
}

export interface WalletTransactionQuery {
  pageNo: number
  pageSize: number
  type: 'all' | 'recharge' | 'consume'
  /** Days as "2026-03-05", both included. */
  start: string
  end: string
}

const TRANSACTION_TYPES = { all: '', recharge: 1, consume: 2 }

/** Silent: the list says itself that it could not be loaded. */
export async function listWalletTransactions(query: WalletTransactionQuery): Promise<WalletTransaction[]> {
  const { pageNo, pageSize, type, start, end } = query
  const days = { 'createTime[0]': `${start} 00:00:00`, 'createTime[1]': endOfDay(end) }
  const data = { pageNo, pageSize, type: TRANSACTION_TYPES[type], ...days }
  const answer = await httpGet('/pay/wallet-transaction/page', data, { silent: true, accept: MONEY })
  return rowsOf(fieldsOf(answer).data).map((row, i) => ({
    id: textOf(row.id) || `${pageNo}.${i}`,
    title: textOf(row.title),
    createTime: localTime(row.createTime),
    price: numberOf(row.price),
  }))
}
