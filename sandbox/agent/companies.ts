import { AGENT_SOCKET_TYPES } from '@/realtime/agentVocabulary'
import { keepFile } from '../api/storage'
import { wordOf } from '../documents'
import { PACKAGES } from '../packages'
import { book } from '../wallet'
import type { Account } from '../world'
import { REGISTER, reportOn, told } from './register'
import type { Script } from './scripts'
import { startTask } from './tasks'

/** The company whose report cannot be made at once. */
const UNSETTLED = '深圳融合供应链管理有限公司'

const QUOTED = /「(.+?)」/
const NAMED = /查(?:一下|查)?(.+?)的?(?:企业)?(?:征信|信用|资质)/

/** Tells of the company that a question is about. Of several that match, the first is summed up, the others are only named. */
export function creditScript(question: string): Script | undefined {
  if (!/征信|信用/.test(question)) return undefined
  const wanted = (QUOTED.exec(question) ?? NAMED.exec(question))?.[1]
  if (!wanted) return undefined
  const [first, ...others] = REGISTER.filter(({ enterpriseName }) => enterpriseName.includes(wanted))
  const words = /./
  if (!first) {
    const suggestions = REGISTER.slice(0, 3).map(({ enterpriseName }) => `查${enterpriseName}的征信`)
    return { words, answer: `没有查到“${wanted}”。请核对企业全称后再试。`, suggestions }
  }
  const data = [told(first), ...others.slice(0, 3).map(other => ({ ...told(other), markdown: undefined }))]
  return {
    words,
    company: first.enterpriseName,
    answer: '已查到企业的公开信用信息：',
    pushes: [{ type: AGENT_SOCKET_TYPES.COMPANY_SEARCH_RECOMMEND, data }],
  }
}

/** Takes the beans and begins with the report; false when there are not enough. */
export async function orderReport(
  account: Account,
  memoryId: string,
  wanted: { name?: string; creditCode?: string },
): Promise<boolean> {
  const { name: title, payPrice } = PACKAGES.find(({ packageType }) => packageType === '2002')!
  const company = REGISTER.find(({ creditCode }) => creditCode === wanted.creditCode)
  const enterpriseName = company?.enterpriseName ?? wanted.name ?? ''
  if (!book(account, title, -payPrice)) return false
  startTask(account, {
    memoryId,
    type: '47',
    name: `${enterpriseName}${title}`,
    enterpriseName,
    enterpriseEsId: company?.enterpriseEsId,
    result: company && keepFile(`${enterpriseName}征信报告.docx`, await wordOf(reportOn(company))),
    flaw: enterpriseName === UNSETTLED ? '该企业正在变更登记，请稍后重新生成' : undefined,
  })
  return true
}
