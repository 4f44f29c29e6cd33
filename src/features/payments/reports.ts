import { shallowRef } from 'vue'
import { listCreditExportRecords, type CreditExportRecord } from '@/api/creditReports'
import { CREDIT_REPORT, loadExecutionRecords } from '@/api/executionRecords'
import { timeOf } from '@/core/answer'
import { executionRecords, isRunningTask, type ExecutionRecord } from '@/core/executionRecords'
import { session } from '@/core/session'
import { onSessionEnd } from '@/core/sessionLife'
import { fileNameFromUrl } from '@/platform/files'
import type { Earlier } from './bought'
import { keepOrder, keepReport, reportsOf, type Company, type OwnReports, type ReportOrder } from './ownReports'

/** The credit reports on a company, also those that other phones have bought. */
interface BoughtReports extends OwnReports {
  /** Those bought in talks, the newest first. They change by themselves. */
  fromTalks: readonly ExecutionRecord[]
  /** The server works on one. */
  isMaking: boolean
}

/** The files about companies that the account has had made. */
const exported = shallowRef<readonly CreditExportRecord[]>([])
onSessionEnd(() => (exported.value = []))

/** Has the server tell what it lists of all reports. */
export async function loadReports(): Promise<void> {
  if (!session.accountId) return
  const newest = { pageNum: 1, pageSize: 100 }
  const [files] = await Promise.all([listCreditExportRecords('exports', newest, true), loadExecutionRecords({ unasked: true })])
  exported.value = files
}

const filesOn = ({ name }: Company) =>
  exported.value
    .filter(({ companyName, fieldName, fileName }) => companyName === name && /报告/.test(fieldName + fileName))
    .map(({ url, isWaiting, createTime, fieldName }) => ({
      url,
      isWaiting,
      tier: /AI|解读|决策/.test(fieldName) ? ('premium' as const) : ('basic' as const),
      createdAt: timeOf(createTime),
    }))

export const countListed = (company: Company): number => filesOn(company).length

/** An order of whose end the phone has not heard: the server has taken it if it lists one more since, and that may be there. */
export function takeListed(company: Company, order: ReportOrder): void {
  const [newest, ...older] = filesOn(company)
  if (!newest || older.length < (order.listed ?? Infinity)) return
  if (newest.isWaiting) keepOrder(company, { ...order, isUnsure: false })
  else if (newest.url) keepReport(company, order, newest.url)
}

const CANCELLED = 2
/** What follows a company's name in the name of its branches. */
const BRANCH = /^[^·—-]{0,12}(分公司|分行|分店|分厂|办事处)/

/** One that hangs keeps nobody from another for long: they are asked before they pay again. */
const isRecent = (time: number): boolean => Date.now() - time < 3_600_000

export function findReports(company: Company): BoughtReports {
  const { orders, report, archive } = reportsOf(company)
  // The server tells of the company in the name alone.
  const isOnIt = ({ name }: ExecutionRecord) =>
    !!company.name && name.includes(company.name) && !BRANCH.test(name.split(company.name)[1]!)
  const fromTalks = executionRecords.value.filter(
    task => task.type === CREDIT_REPORT && task.status !== CANCELLED && isOnIt(task),
  )

  const ownFiles = [report, ...archive].map(one => one && fileNameFromUrl(one.url))
  const files = filesOn(company)
  const elsewhere = files.filter(({ url, isWaiting }) => url && !isWaiting && !ownFiles.includes(fileNameFromUrl(url)))
  const [newest] = elsewhere
  // Nobody knows what has paid for it: a membership may bring the next one.
  const current = report ?? (newest && { ...newest, source: 'privilege', generatedAt: newest.createdAt })
  return {
    orders,
    report: current,
    archive: [...archive, ...elsewhere.slice(report ? 0 : 1)].sort((one, other) => other.createdAt - one.createdAt),
    fromTalks,
    isMaking: fromTalks.some(isBeingMade) || files.some(({ isWaiting, createdAt }) => isWaiting && isRecent(createdAt)),
  }
}

export const isBeingMade = (report: ExecutionRecord): boolean => isRunningTask(report) && isRecent(report.time)

/** `isReplaced`: another one takes the place of the `report`. */
export function earlierReport({ isMaking, report, fromTalks }: BoughtReports, isReplaced = false): Earlier | undefined {
  if (isMaking) return { text: '报告正在生成中' }
  const again = '继续生成'
  if (report && isReplaced) {
    const text = '您已生成过征信报告，再次支付将重新生成报告；当前报告会保留在「历史报告」中，可随时点击查看。是否继续？'
    return { text, again }
  }
  const [last] = fromTalks
  if (last && last.status !== 1 && !isRunningTask(last))
    return { text: '已付费的征信报告生成失败，可以免费重新生成。', again: '继续购买', instead: '重新生成' }
  return report || last ? { text: '您已购买过这家企业的完整征信报告，再次支付会另外生成一份。是否继续？', again } : undefined
}
