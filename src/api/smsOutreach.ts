import { dataOf, numberOf, rowsOf, textOf, type Fields, type SuccessRule } from '@/core/answer'
import { localDay } from '@/core/dates'
import type { IndustryNode } from '@/core/industryTree'
import { httpGet, httpPost } from '@/core/request'

const DONE: SuccessRule = { zero: true, strict: true }

/** Where a company is: a province, with its city and that one's county where they are chosen. */
export interface RegionFilter {
  province: string
  city: string
  county: string
}

/** What a company does: a section, with its division and that one's group where they are chosen. */
export interface IndustryFilter {
  industryCategory: string
  industryMajor: string
  industryMinor: string
}

export interface OutreachSearchRequest {
  pageNo: number
  pageSize: number
  keyword?: string
  industryFilters?: IndustryFilter[]
  regionFilters?: RegionFilter[]
  registeredCapitalRanges?: string[]
}

export interface OutreachEnterprise {
  id: string
  name: string
  industry: string
  region: string
  registeredCapital: string
  establishDate: string
}

const enterpriseOf = (row: Fields): OutreachEnterprise => ({
  id: textOf(row.enterpriseEsId),
  name: textOf(row.enterpriseName),
  industry: textOf(row.industry),
  region: textOf(row.province) + textOf(row.city),
  registeredCapital: textOf(row.registeredCapital),
  establishDate: localDay(row.establishDate),
})

interface OutreachSearchResult {
  list: OutreachEnterprise[]
  total: number
  /** In hundredths of a bean, where the server tells. */
  balance?: number
}

export async function searchOutreachEnterprises(request: OutreachSearchRequest): Promise<OutreachSearchResult> {
  const data = dataOf(await httpPost('/client/enterprise/sms-outreach/search', request, { accept: DONE }))
  return {
    list: rowsOf(data.list).map(enterpriseOf),
    total: numberOf(data.total),
    balance: 'goldenbeanBalance' in data ? numberOf(data.goldenbeanBalance) : undefined,
  }
}

/** What the invited companies were found by. */
export interface OutreachFilterSnapshot {
  keyword?: string
  industries: { industryFilters: IndustryFilter[] }[]
  regionFilters?: RegionFilter[]
  registeredCapitalRanges?: string[]
}

/** Has the server write to these companies; answers the whole beans that it took. Silent: the page tells how it went. */
export async function sendOutreachInvitations(enterpriseEsIds: string[], filters: OutreachFilterSnapshot): Promise<number> {
  const body = { enterpriseEsIds, filterSnapshotJson: JSON.stringify(filters) }
  return numberOf(
    dataOf(await httpPost('/client/enterprise/sms-outreach/send', body, { silent: true, accept: DONE })).goldenbeanCost,
  )
}

/** The industries by which the server knows companies; empty when it names none. */
export async function fetchIndustryCascader(): Promise<IndustryNode[]> {
  const answer = await httpGet('/client/enterprise/sms-outreach/industry-cascader', undefined, { silent: true, accept: DONE })
  const { data } = answer as Fields
  return Array.isArray(data) ? (data as IndustryNode[]) : []
}
