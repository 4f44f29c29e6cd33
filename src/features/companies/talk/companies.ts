import { RECORD_TYPES } from '@/api/conversations'
import { CREDIT_REPORT } from '@/api/executionRecords'
import { fieldsOf, jsonOf, textOf, type Fields } from '@/core/answer'
import { readExecutionRecord, type ExecutionRecord } from '@/core/executionRecords'
import { splitThinkResult } from '@/features/answers/answerText'
import { COMMON_RECORDS } from '@/features/conversation/stored/storedMessages'
import { findTask, taskPart } from '@/features/conversation/tasks'
import type { Conversation, ConversationRules, Message, Part, Push } from '@/features/conversation/types'
import { AGENT_SOCKET_TYPES } from '@/realtime/agentVocabulary'

export interface Company {
  name: string
  /** Its id in the register; may be empty, as its credit code may. */
  esId: string
  creditCode: string
}

declare module '@/features/conversation/types' {
  interface Parts {
    /** The first mention of a company in a conversation keeps what becomes of its credit report: see `findCompany`. */
    company: {
      company: Company
      /** It is paid for, and the server has yet to say that the work begins. */
      isOrdered?: boolean
      task?: ExecutionRecord
    }
  }
}

const companyOf = (source: unknown): Company => {
  const given = fieldsOf(source)
  return {
    name: textOf(given.enterpriseName, given.companyName, given.name),
    esId: textOf(given.enterpriseEsId, given.esId, given.id),
    creditCode: textOf(given.creditCode, given.unifiedSocialCreditCode, given.socialCreditCode),
  }
}
/** The id of a task is not that of its company. */
const companyOfTask = (task: unknown): Company => companyOf({ ...fieldsOf(task), id: fieldsOf(task).enterpriseId })

const isSame = (one: Company, other: Company): boolean =>
  one.esId && other.esId ? one.esId === other.esId : !!one.name && one.name === other.name

const companiesIn = (messages: readonly Message[]): Part<'company'>[] =>
  messages.flatMap(({ parts }) => parts.filter(part => part.kind === 'company'))

export const findCompany = ({ messages }: Conversation, wanted: Company): Part<'company'> | undefined =>
  companiesIn(messages).find(({ company }) => isSame(company, wanted))

/** What the agent tells of a company, if anything, and the company itself. */
function partsOf(source: Fields, task?: ExecutionRecord): Part[] {
  const text = textOf(source.markdown)
  const part: Part = { kind: 'company', company: companyOf(source), task }
  return text ? [{ kind: 'answer', ...splitThinkResult(text) }, part] : [part]
}

/** Companies with a summary are answers; the others stand under the question that they were found for. */
export function addCompanies({ data, turn }: Push): void {
  const { question, replies } = turn
  for (const source of [data].flat().map(fieldsOf)) {
    const company = companyOf(source)
    const isShown = companiesIn(question ? [question, ...replies] : replies).some(shown => isSame(shown.company, company))
    if (!company.name || isShown) continue
    const parts = partsOf(source)
    if (parts.length > 1) turn.add({ parts })
    else question?.parts.push(...parts)
  }
}

const isReport = (task: unknown): boolean => {
  const { bizType, biz_type: bizTypeToo } = fieldsOf(task)
  return textOf(readExecutionRecord(task).type, bizType, bizTypeToo) === CREDIT_REPORT
}

/**
 * A new report belongs to the company that it names, else to the one that it was just ordered for. There the news of tasks find
 * it. Whoever waits for a report also learns of it when the word that it begins was lost.
 */
function giveToCompany({ data }: Push, conversation: Conversation): void {
  const { task } = taskPart(data)
  const isElsewhere = task.memoryId && task.memoryId !== conversation.id
  if (!isReport(data) || isElsewhere || findTask(conversation, task.id)) return
  const part =
    findCompany(conversation, companyOfTask(data)) ?? companiesIn(conversation.messages).find(({ isOrdered }) => isOrdered)
  if (part && (part.isOrdered || task.status === 0)) Object.assign(part, { task, isOrdered: false })
}

/** A page takes the news of tasks here before it gives them cards of their own. */
export const COMPANY_PUSHES = {
  [AGENT_SOCKET_TYPES.EXECUTION_PROGRESS]: giveToCompany,
  [AGENT_SOCKET_TYPES.EXECUTION_RECORD]: giveToCompany,
  [AGENT_SOCKET_TYPES.EXECUTION_END]: giveToCompany,
  [AGENT_SOCKET_TYPES.COMPANY_SEARCH_RECOMMEND]: addCompanies,
} satisfies ConversationRules['pushes']

const storedCompany = (record: Fields): Fields => ({
  ...record,
  id: undefined,
  markdown: record.content,
  ...fieldsOf(jsonOf(record.data)),
})
const isReportOn = (record: Fields, { fileTaskProgressVo: task }: Fields): boolean =>
  Number(record.type) === RECORD_TYPES.company && isReport(task) && isSame(companyOf(storedCompany(record)), companyOfTask(task))

export const COMPANY_RECORDS: ConversationRules['records'] = {
  [RECORD_TYPES.task]: (record, i, all) =>
    all.some(other => isReportOn(other, record)) ? [] : COMMON_RECORDS[RECORD_TYPES.task]!(record, i, all),
  [RECORD_TYPES.company]: (record, _, all) => {
    const report = all.findLast(other => isReportOn(record, other))
    return partsOf(storedCompany(record), report && taskPart(report.fileTaskProgressVo).task)
  },
}

/** The quota has stopped what was ordered: it can be ordered again. */
export function withdrawReports({ messages }: Conversation): void {
  for (const part of companiesIn(messages)) part.isOrdered = false
}
