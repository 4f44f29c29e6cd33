import { CREDIT_REPORT } from '@/api/executionRecords'
import { hasConsumeCondition } from '@/api/payments'
import { PACKAGE_TYPES } from '@/api/wallet'
import { minuteText } from '@/core/dates'
import { executionRecords, isRunningTask, type ExecutionRecord } from '@/core/executionRecords'
import { translateText } from '@/i18n'
import { ownOrders, type Order } from './orders'
import { reportsOf, type Company, type OwnReports } from './ownReports'
import { settleOrder } from './settle'

/*
 * What the account has bought for a company already, or is having made: whoever sells it asks here first. The server tells what was
 * bought on any phone. Where it keeps no list, or does not say for whom it was, what this phone has ordered does.
 */

/** The verification of a company's credit file. */
export interface Verification {
  /** "unsure": the account holds one, and only the user can say whether it is for this company. */
  state: 'none' | 'held' | 'unsure'
  /** When this phone has ordered it. */
  time?: string
  /** The company that another one was bought for. */
  other?: string
}

/** The server may count a payment late. */
const COUNTED_WITHIN_MS = 3_600_000
const MADE_WITHIN_MS = 3_600_000

export async function findVerification(esId: string): Promise<Verification> {
  const isForThis = (order: Order) => order.esId === esId
  const ordered = ownOrders().findLast(isForThis)
  // The phone may not have heard of the payment.
  const settling = ordered && settleOrder(ordered.payOrderId)
  const [isHeld] = await Promise.all([hasConsumeCondition(PACKAGE_TYPES.creditVerification), settling])

  const paid = ownOrders().filter(order => order.esId && order.paidAt)
  const [own, last] = [paid.findLast(isForThis), paid.at(-1)]
  const time = own && minuteText(own.time)
  if (own && Date.now() - own.paidAt! < COUNTED_WITHIN_MS) return { state: 'held', time }
  if (!isHeld) return { state: 'none' }
  // The server's word may mean the company that was paid for since.
  if (own) return { state: own === last ? 'held' : 'unsure', time }
  return last ? { state: 'none', other: last.company || translateText('另一家企业') } : { state: 'unsure' }
}

/** The credit reports on a company. */
interface BoughtReports extends OwnReports {
  /** Those bought in talks, the newest first. `loadExecutionRecords` brings them, and they change by themselves. */
  fromTalks: readonly ExecutionRecord[]
}

const CANCELLED = 2
/** What follows a company's name in the name of its branches. */
const BRANCH = /^[^·—-]{0,12}(分公司|分行|分店|分厂|办事处)/

export function findReports(company: Company): BoughtReports {
  const { orders, report, archive } = reportsOf(company)
  // The server tells of the company in the name alone.
  const isOnIt = ({ name }: ExecutionRecord) =>
    !!company.name && name.includes(company.name) && !BRANCH.test(name.split(company.name)[1]!)
  const fromTalks = executionRecords.value.filter(
    task => task.type === CREDIT_REPORT && task.status !== CANCELLED && isOnIt(task),
  )
  return { orders, report, archive, fromTalks }
}

/** What the server still works on. One that hangs keeps nobody from another for long: they are asked before they pay again. */
export const isBeingMade = (report: ExecutionRecord): boolean =>
  isRunningTask(report) && Date.now() - report.time < MADE_WITHIN_MS
