import { clientIsDevFlag, getClientInfo } from '@/core/account'
import {
  accepted,
  answerMessage,
  dataOf,
  fieldsOf,
  firstOf,
  isOk,
  isRecord,
  numberOf,
  parseJson,
  textOf,
  type Fields,
} from '@/core/answer'
import { paidOrderStatus } from '@/core/config'
import { httpGet, httpPost } from '@/core/request'
import type { AppleTransaction, WechatOrder } from '@/platform/native/shell'
import { MONEY, type PackageType } from './wallet'

/** How an order is paid: from the app, through WeChat's mini-program, or by the test channel without any money. */
type PayChannelCode = 'wx_app' | 'wx_lite' | 'mock'

/** What the server prepared: parameters for WeChat, or a link into its mini-program. */
export interface PaySubmission {
  displayContent: string
  miniProgram: string | { appid: string; path: string } | undefined
}

/** Silent: the cashier tells the user how it went. */
export async function submitPayOrder(
  id: string,
  channelCode: PayChannelCode,
  channelExtras: { openid?: string } = {},
): Promise<PaySubmission> {
  const data = dataOf(await httpPost('/pay/order/submit', { id, channelCode, channelExtras }, { silent: true, accept: MONEY }))
  const [appid, path] = [textOf(data.appid), textOf(data.path)]
  return {
    displayContent: textOf(data.displayContent),
    miniProgram: textOf(data.miniProgramScheme, data.scheme) || (appid && path ? { appid, path } : undefined),
  }
}

/** The order for WeChat that a submission holds as JSON; undefined when that cannot be read. */
export function wechatOrderOf({ displayContent }: PaySubmission, channel: 'wx_app' | 'wx_lite'): WechatOrder | undefined {
  const given = parseJson(displayContent)
  if (!isRecord(given)) return undefined
  const common = { timeStamp: textOf(given.timestamp, given.timeStamp), nonceStr: textOf(given.noncestr, given.nonceStr) }
  if (channel === 'wx_lite')
    return { ...common, package: textOf(given.packageValue), signType: textOf(given.signType), paySign: textOf(given.paySign) }
  return {
    appid: textOf(given.appid, given.appId),
    partnerid: textOf(given.partnerid, given.partnerId, given.mchId, given.mch_id),
    prepayid: textOf(given.prepayid, given.prepayId),
    package: textOf(given.package, given.packageValue) || 'Sign=WXPay',
    noncestr: common.nonceStr,
    timestamp: common.timeStamp,
    sign: textOf(given.sign, given.paySign),
  }
}

export interface PayOrder {
  isPaid: boolean
  /** How much more AI quota a membership brought; 0 when the order says nothing of it. */
  increaseMultiple: number
}

/** What was paid for is asked for until it is there, one question at a time: each has to end. */
const PATIENCE_MS = 30_000

/** Lets the server ask the payment services for news of the order first. The app asks again by itself, and says how it went. */
export async function getPayOrder(id: string): Promise<PayOrder> {
  const data = dataOf(await httpGet('/pay/order/get', { id, sync: true }, { silent: 'wholly', timeout: PATIENCE_MS }))
  const { memberQuotaChange } = { ...fieldsOf(data.data), ...data }
  return {
    isPaid: !!paidOrderStatus && textOf(data.status) === paidOrderStatus,
    increaseMultiple: numberOf(fieldsOf(memberQuotaChange).increaseMultiple),
  }
}

/** Opens the membership that an order has paid for. */
export interface MembershipOpenRequest {
  memberLevelId: number | null
  durationType: string
  /** In yuan. */
  payAmount: string
  orderId: string
  autoRenew: 0 | 1
}

export const openMembershipAfterPay = (body: MembershipOpenRequest, timeout = PATIENCE_MS): Promise<unknown> =>
  httpPost('/client/member/open/wechat', body, { silent: 'wholly', accept: MONEY, timeout })

/** Proves a purchase to the server. `transactionIdentifier` and `receipt` are found under any of their names. */
export const sendAppleReceipt = (
  payOrderId: string,
  { transactionIdentifier, receipt }: { transactionIdentifier: string; receipt: string },
  res: AppleTransaction,
): Promise<unknown> =>
  httpPost(
    '/client/pay/apple/verify',
    { payOrderId, transactionIdentifier, receipt, res, ...res },
    { silent: true, timeout: PATIENCE_MS },
  )

/** Who pays, as WeChat's mini-program knows them; empty when the server does not tell. */
export async function bindWechatSocialUser(code: string): Promise<string> {
  const answer = await httpPost('/member/social-user/bind', { code, state: 'default', type: 34 }, { silent: true })
  return isOk(answer, MONEY) ? textOf(fieldsOf(answer).data) : ''
}

/** What the client information says about paying. */
interface PayPrivileges {
  /** May use the test channel. */
  isTester: boolean
  /** In hundredths. */
  beans: number
  /** Credit reports that are paid for, without and with the AI's part. */
  basicReports: number
  premiumReports: number
}

export async function getPayPrivileges(): Promise<PayPrivileges> {
  const answer = fieldsOf(accepted(await getClientInfo(), MONEY))
  const data = fieldsOf(answer.data)
  const record: Fields = { ...fieldsOf(answer.clientInfo ?? data.clientInfo), ...data }
  const count = (number: string) => numberOf(firstOf(record[`memberPrivileges${number}`], record[`member_privileges_${number}`]))
  return {
    isTester: clientIsDevFlag(answer) === 0,
    beans: count('00'),
    basicReports: count('01'),
    premiumReports: count('02'),
  }
}

/** What a page of the app is to offer, as the company switches it. Nothing asks yet. */
export async function getCommonProperties(path = 'pages/pay/index', query = ''): Promise<{ isDigitalhuman: boolean }> {
  const data = dataOf(
    await httpGet('/client/login/getcommonProperties', { envVersion: 'release', path, query: query || undefined }),
  )
  return { isDigitalhuman: Number(data.isDigitalhuman) === 1 }
}

/**
 * The credit report of a company that a package pays for. The first question orders it and pays; others tell how it stands, until one
 * has brought the report: the next pays again, so none is cut short. `status` is 1 while the server makes it, 2 once it is there, and -1
 * without a word.
 */
export async function getMemberPrivileges(packageId: string, name: string, esId: string): Promise<ReportAnswer> {
  const query = { id: packageId, name, esId }
  const answer = fieldsOf(await httpGet('/client/login/getmemberprivileges', query, { silent: true, accept: MONEY }))
  const data = fieldsOf(answer.data)
  return {
    url: textOf(answer.url, data.url),
    status: numberOf(firstOf(answer.status, data.status), -1),
    message: answerMessage(answer),
  }
}

export interface ReportAnswer {
  url: string
  status: number
  message: string
}

/** Whether the user holds what packages of this type pay for. */
export async function hasConsumeCondition(packageType: PackageType): Promise<boolean> {
  const answer = await httpGet('/client/login/hasconsumecondition', { packageType }, { silent: true, accept: { zero: true } })
  const { data } = fieldsOf(answer)
  if (typeof data !== 'boolean') throw answer
  return data
}
