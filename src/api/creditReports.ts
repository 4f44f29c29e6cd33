import { cleanText, dataOf, fieldsOf, numberOf, rowsOf, textOf, type Fields } from '@/core/answer'
import { storageFetchUrl } from '@/core/assets'
import { localDay, localTime } from '@/core/dates'
import { httpGet } from '@/core/request'
import { fileNameFromUrl } from '@/platform/files'

/** How the check of something went that a company says of itself. */
export type Verification = 'passed' | 'failed' | 'pending'

const verificationOf = (status: unknown): Verification =>
  (({ 1: 'passed', 2: 'failed', 3: 'failed', '-1': 'failed' }) as const)[textOf(status)] ?? 'pending'

/** What is known of a company's credit. */
export interface CreditOverviewDetail {
  /** Empty for a company without a score. */
  totalScore: string
  /** The parts of the score and the facts of the register, by the server's names. */
  scores: Fields
  overviewInfo: Fields
  qualificationCertification: { name: string; status: Verification }[]
  productServiceInfo: { name: string; customerBase: string; industryPositioning: string; status: Verification }[]
  /** The company's deeds, which the server spells so. */
  deep: { name: string; times: string; details: string }[]
}

function overviewOf(data: Fields): Fields {
  const info = fieldsOf(data.overviewInfo)
  return { ...info, establishDate: localDay(info.establishDate), approvalDate: localDay(info.approvalDate) }
}

export const readCreditDetail = (data: Fields): CreditOverviewDetail => ({
  totalScore: cleanText(fieldsOf(data.score).totalScore),
  scores: fieldsOf(data.score),
  overviewInfo: overviewOf(data),
  qualificationCertification: rowsOf(data.qualificationCertification).map(row => ({
    name: textOf(row.name),
    status: verificationOf(row.status),
  })),
  productServiceInfo: rowsOf(data.productServiceInfo).map(row => ({
    name: textOf(row.name),
    customerBase: textOf(row.customerBase),
    industryPositioning: textOf(row.industryPositioning),
    status: verificationOf(row.status),
  })),
  deep: rowsOf(data.deep).map(row => ({ name: textOf(row.name), times: textOf(row.times), details: textOf(row.details) })),
})

export async function getCreditOverviewDetail(esId: string): Promise<CreditOverviewDetail> {
  const answer = await httpGet('/client/creditinvestigation/info/overview/detail', { esId }, { accept: true })
  if (!fieldsOf(answer).data) throw answer
  return readCreditDetail(dataOf(answer))
}

/** What the register knows of a company whose id is not known. */
export async function findCreditDetail(companyName: string): Promise<CreditOverviewDetail> {
  const query = { companyName }
  const overviewInfo = dataOf(
    await httpGet('/client/credit/investigations/selectComanyInfo', query, { silent: true, accept: true }),
  )
  return readCreditDetail({ score: { totalScore: overviewInfo.score }, overviewInfo })
}

/** A company that the user has asked about, or a file about one that they have exported. */
export interface CreditExportRecord {
  id: string
  companyName: string
  createTime: string
  /** Still being put together. */
  isWaiting: boolean
  fieldName: string
  fileName: string
  url: string
}

const RECORD_TYPES = { queries: 0, exports: 1 }

/** Silent: the list says itself that it could not be loaded. `unasked`: the app wants to know, not the user. */
export async function listCreditExportRecords(
  kind: keyof typeof RECORD_TYPES,
  { pageNum, pageSize }: { pageNum: number; pageSize: number },
  unasked = false,
): Promise<CreditExportRecord[]> {
  const query = { pageSize, pageNum, type: RECORD_TYPES[kind] }
  const options = { silent: true, accept: { zero: true }, unasked }
  const answer = await httpGet('/client/credit/company-credit-select-export-record', query, options)
  return rowsOf(fieldsOf(answer).rows).map((row, i) => ({
    id: textOf(row.id) || `${pageNum}.${i}`,
    companyName: textOf(row.companyName, row.name),
    createTime: localTime(row.createTime, row.time),
    isWaiting: numberOf(row.status, -1) === 0,
    fieldName: textOf(row.fieldName),
    fileName: textOf(row.fileName),
    // The store knows a file by the last part of its address.
    url: textOf(row.url) && storageFetchUrl(encodeURIComponent(fileNameFromUrl(textOf(row.url)))),
  }))
}
