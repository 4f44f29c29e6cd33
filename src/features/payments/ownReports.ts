import { ref } from 'vue'
import { fieldsOf, jsonOf, numberOf, rowsOf, textOf, type Fields } from '@/core/answer'
import { storage } from '@/platform/storage'
import type { CreditReportTier } from './reportOffers'

/** The phone alone knows the reports that somebody has bought, so they outlive a sign-out. */
const REPORTS_KEY = 'kept:creditReports'

/** A company as one account sees it. Some pages know only its name, and some learn that late. */
export interface Company {
  accountId: string
  esId: string
  name: string
}

/** Paid for, and not there yet. */
export interface ReportOrder {
  packageId: string
  tier: CreditReportTier
  /** What pays for it. */
  source: 'beans' | 'privilege'
  /** In hundredths of a bean. */
  price: number
  /** How many reports on the company the server listed before. */
  listed?: number
  /** The server was asked and has not answered: it may have taken nothing, or have handed the report out. */
  isUnsure?: boolean
}

export interface CreditReport extends Pick<ReportOrder, 'tier' | 'source'> {
  url: string
  /** In milliseconds. */
  generatedAt: number
}

/** A report that a newer one has replaced. */
export interface ArchivedCreditReport {
  url: string
  tier: CreditReportTier
  /** When it was replaced, in milliseconds. */
  createdAt: number
}

/** What an account has bought for a company on this phone. */
export interface OwnReports {
  /** One for each package at most. */
  orders: ReportOrder[]
  report?: CreditReport
  /** The newest comes first. */
  archive: ArchivedCreditReport[]
}
type Entry = Company & OwnReports

const MOST_ARCHIVED = 12

const changes = ref(0)
const allEntries = (): Entry[] => {
  void changes.value
  return storage.get<Entry[]>(REPORTS_KEY) ?? []
}

/** Other services know companies by other ids, but no two go by one name. */
const isSame = (one: Company, other: Company): boolean =>
  one.accountId === other.accountId && ((!!one.esId && one.esId === other.esId) || (!!one.name && one.name === other.name))

export const reportsOf = (company: Company): OwnReports =>
  allEntries().find(entry => isSame(entry, company)) ?? { orders: [], archive: [] }

/** False when the phone cannot store it. */
function change(company: Company, news: Partial<OwnReports>): boolean {
  const entries = allEntries()
  const known = entries.find(entry => isSame(entry, company))
  const changed = { orders: [], archive: [], ...known, ...company, esId: company.esId || known?.esId || '', ...news }
  const isStored = storage.set(REPORTS_KEY, [...entries.filter(entry => entry !== known), changed])
  changes.value++
  return isStored
}

/** What is open for the same package. */
export const openOrder = (company: Company, { packageId }: Pick<ReportOrder, 'packageId'>): ReportOrder | undefined =>
  reportsOf(company).orders.find(order => order.packageId === packageId)

const otherOrders = (company: Company, { packageId }: ReportOrder): ReportOrder[] =>
  reportsOf(company).orders.filter(order => order.packageId !== packageId)

export const keepOrder = (company: Company, order: ReportOrder): boolean =>
  change(company, { orders: [...otherOrders(company, order), order] })

export const dropOrder = (company: Company, order: ReportOrder): boolean =>
  change(company, { orders: otherOrders(company, order) })

/** The report takes the place of its order, and of the one before it. */
export function keepReport(company: Company, order: ReportOrder, url: string): void {
  const { tier, source } = order
  const { report: last, archive } = reportsOf(company)
  const replaced = last && last.url !== url ? [{ url: last.url, tier: last.tier, createdAt: Date.now() }] : []
  change(company, {
    orders: otherOrders(company, order),
    report: { url, tier, source, generatedAt: Date.now() },
    archive: [...replaced, ...archive.filter(one => one.url !== url && one.url !== last?.url)].slice(0, MOST_ARCHIVED),
  })
}

const tierOf = ({ tier }: Fields): CreditReportTier => (tier === 'premium' ? 'premium' : 'basic')

/** What earlier versions of the app have kept for whoever is signed in, by the company's id alone. */
export function takeOldReports(company: Company): void {
  const { esId } = company
  const archiveKeys = [2, 1].map(version => `creditDetail_archivedReports_v${version}_${esId}`)
  const lastKey = `creditDetail_beanLastReport_v1_${esId}`
  const replaced = archiveKeys.map(key => rowsOf(jsonOf(storage.get(key)))).find(({ length }) => length) ?? []
  const last = fieldsOf(jsonOf(storage.get(lastKey)))
  for (const key of [...archiveKeys, lastKey]) storage.remove(key)

  const old = replaced.map(row => ({ url: textOf(row.url), tier: tierOf(row), createdAt: numberOf(row.createdAt) }))
  const { report, archive } = reportsOf(company)
  const url = textOf(last.esId) === esId ? textOf(last.url) : ''
  const oldReport = url
    ? { url, tier: tierOf(last), source: 'beans' as const, generatedAt: numberOf(last.generatedAt) }
    : undefined
  if (url || old.length)
    change(company, {
      report: report ?? oldReport,
      archive: [...archive, ...old.filter(one => one.url)].slice(0, MOST_ARCHIVED),
    })
}
