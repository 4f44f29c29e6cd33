import { fieldsOf, jsonOf, numberOf, rowsOf, textOf } from '@/core/answer'
import type { CreditReportTier } from '@/features/companies/reportOffers'
import { storage } from '@/platform/storage'

/** The phone alone keeps the reports that the user has bought: by the company's id, or its name where the page knows no id. */

export interface CreditReport {
  tier: CreditReportTier
  /** What paid for it. */
  source: 'beans' | 'privilege'
  packageId: string
  /** Empty while the server makes it. */
  url: string
  /** In milliseconds; 0 without an address. */
  generatedAt: number
}

/** A report that a newer one has replaced. */
export interface ArchivedCreditReport {
  id: string
  url: string
  tier: CreditReportTier
  /** When it was replaced, in milliseconds. */
  createdAt: number
}

const MOST_ARCHIVED = 12
const tierOf = (value: unknown): CreditReportTier => (value === 'premium' ? 'premium' : 'basic')

const archiveKey = (company: string, version = 2) => `creditDetail_archivedReports_v${version}_${company}`

function moveOldArchive(company: string): void {
  const stored = rowsOf(jsonOf(storage.get(archiveKey(company, 1))))
  if (stored.length && storage.set(archiveKey(company), stored)) storage.remove(archiveKey(company, 1))
}

/** The newest comes first. */
export function loadArchivedReports(company: string): ArchivedCreditReport[] {
  if (!company) return []
  if (!storage.get(archiveKey(company))) moveOldArchive(company)
  return rowsOf(jsonOf(storage.get(archiveKey(company))))
    .map(entry => ({
      id: textOf(entry.id),
      url: textOf(entry.url),
      tier: tierOf(entry.tier),
      createdAt: numberOf(entry.createdAt),
    }))
    .filter(({ url }) => url)
    .slice(0, MOST_ARCHIVED)
}

/** Answers the archive with the report in front. */
export function archiveReport(
  archive: readonly ArchivedCreditReport[],
  { url, tier }: CreditReport,
  company: string,
): ArchivedCreditReport[] {
  const createdAt = Date.now()
  const entry = { id: `r_${createdAt}_${Math.random().toString(36).slice(2, 9)}`, url, tier, createdAt }
  const next = [entry, ...archive.filter(one => one.url !== url)].slice(0, MOST_ARCHIVED)
  if (company) storage.set(archiveKey(company), next)
  return next
}

const lastKey = (company: string) => `creditDetail_beanLastReport_v1_${company}`

export const saveLastReport = (report: CreditReport, company: string, companyName: string): void =>
  void (company && storage.set(lastKey(company), { ...report, esId: company, companyName }))

/** Also one that was not ready when the user left. */
export function restoreLastReport(company: string): CreditReport | undefined {
  const stored = fieldsOf(jsonOf(company && storage.get(lastKey(company))))
  const [url, packageId] = [textOf(stored.url), textOf(stored.packageId)]
  if (textOf(stored.esId) !== company || !(url || packageId)) return undefined
  return {
    tier: tierOf(stored.tier),
    source: stored.source === 'privilege' ? 'privilege' : 'beans',
    packageId,
    url,
    generatedAt: url ? numberOf(stored.generatedAt) || Date.now() : 0,
  }
}
