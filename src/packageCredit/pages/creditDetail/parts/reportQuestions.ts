import { shallowReactive } from 'vue'
import { getMemberPrivileges, type ReportAnswer } from '@/api/payments'
import { isAnswered } from '@/core/answer'
import { session } from '@/core/session'
import { shareRun } from '@/core/shareRun'
import { NO_ROOM } from '@/features/payments/orders'
import { dropOrder, keepOrder, keepReport, openOrder, type Company, type ReportOrder } from '@/features/payments/ownReports'
import { pause, within } from '@/platform/pause'

const ANSWER_WITHIN_MS = 20_000
const ASK_EVERY_MS = 3000
const ASK_FOR_MS = 90_000

const keyOf = ({ accountId, name }: Company, { packageId }: ReportOrder) => ['report', accountId, name, packageId].join('/')

const asked = shallowReactive(new Set<string>())
/** Whether the server's answer about an order is on its way. */
export const isAsked = (company: Company, order: ReportOrder): boolean => asked.has(keyOf(company, order))

/** Notes what the server says, also when nobody waits for it any more. */
async function ask(company: Company, order: ReportOrder): Promise<ReportAnswer> {
  const answer = await getMemberPrivileges(order.packageId, company.name, company.esId)
  if (answer.url) keepReport(company, order, answer.url)
  else if (answer.status === 1 || answer.status === 2) keepOrder(company, { ...order, isUnsure: false })
  else dropOrder(company, order)
  return answer
}

/**
 * Orders a report and pays for it or, while the server makes it, learns how that stands. Which of both it does is not for the phone to
 * say, so only what the user presses may lead here.
 */
export async function orderOrFetchReport(company: Company, order: ReportOrder): Promise<ReportAnswer> {
  const key = keyOf(company, order)
  const known = openOrder(company, order)
  const takeBack = () => (known ? keepOrder(company, known) : dropOrder(company, order))
  // The app may be closed before the answer comes.
  if (!keepOrder(company, { ...order, isUnsure: true })) {
    takeBack()
    throw NO_ROOM
  }
  asked.add(key)
  try {
    // One question at a time: a late answer would tell of an order that another has ended.
    return await within(
      ANSWER_WITHIN_MS,
      shareRun(`ask ${key}`, () => ask(company, order)),
    )
  } catch (failure) {
    if (isAnswered(failure)) takeBack()
    throw failure
  } finally {
    asked.delete(key)
  }
}

/** True once the report is there. It goes on when the user has left the page. `answer`: what the server has said already. */
export const awaitReport = (company: Company, order: ReportOrder, answer?: ReportAnswer): Promise<boolean> =>
  shareRun(keyOf(company, order), async () => {
    for (const end = Date.now() + ASK_FOR_MS; ;) {
      const { url, status, message } = answer ?? (await orderOrFetchReport(company, order))
      if (url) return true
      if (status !== 1) throw { message: message || '报告暂未就绪，请稍后重试' }
      if (Date.now() + ASK_EVERY_MS > end) throw { message: '报告生成超时，请稍后重试' }
      await pause(ASK_EVERY_MS)
      if (company.accountId !== session.accountId) return false
      // Another page may have been told of it. Now the question would order the next one.
      if (!openOrder(company, order)) return true
      answer = undefined
    }
  })
