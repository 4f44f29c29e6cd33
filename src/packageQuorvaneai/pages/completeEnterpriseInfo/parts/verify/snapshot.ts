import { readBusinessInfo, type CreditBusinessInfo } from '@/api/enterprises'
import { fieldsOf, isRecord, rowsOf, splitTexts, textOf, type Fields } from '@/core/answer'
import type { RecordModuleKey } from '@/features/companies/creditFile/modules'

/** All that is known of a company's credit file. Records stand under the names that the file itself has for their fields. */
export interface CreditSnapshot {
  business?: Partial<CreditBusinessInfo>
  photos?: readonly string[]
  records?: Partial<Record<RecordModuleKey, Fields[]>>
}

/** Where the agent has the records of each part, and how it may call what the file calls otherwise, the best first. */
const KINDS: Readonly<Record<RecordModuleKey, { from: string; names: Readonly<Record<string, readonly string[]>> }>> = {
  qual: {
    from: 'qualifications',
    names: {
      name: ['qualificationName', 'certName', 'title'],
      certificateUrls: ['certUrls', 'scanUrls', 'materialUrls', 'reportCertificationUrls'],
    },
  },
  shareholder: {
    from: 'shareholders',
    names: { name: ['shareholderName', 'stockholderName'], proportion: ['ratio', 'shareholdingRatio', 'holdingRatio'] },
  },
  exec: { from: 'executiveTeams', names: { name: ['executiveName'], position: ['jobTitle', 'title'] } },
  product: {
    from: 'productServices',
    names: {
      name: ['productName', 'serviceName'],
      industryPositioning: ['positioning', 'category', 'description', 'competitiveAdvantage', 'intro'],
    },
  },
  finance: {
    from: 'financialOverview',
    names: { annualRevenue: ['revenueRange', 'revenue'], employeeSize: ['employeeScale', 'staffSize'] },
  },
  deed: { from: 'enterpriseDeeds', names: { name: ['title'], times: ['year', 'date'] } },
}

/** The records of a part, however the agent hands them over. Of finances there is one, though it may say nothing. */
export function readRecords(key: RecordModuleKey, given: unknown): Fields[] {
  const { names } = KINDS[key]
  const records = isRecord(given) || key === 'finance' ? [fieldsOf(given)] : rowsOf(given)
  return records.map(record => {
    const valueOf = (name: string) => [name, ...names[name]!].map(one => record[one]).find(value => splitTexts(value).length)
    const read: Fields = { ...record, ...Object.fromEntries(Object.keys(names).map(name => [name, valueOf(name)])) }
    return read.proportion === undefined ? read : { ...read, proportion: textOf(read.proportion).replace('%', '') }
  })
}

/** Photos come as addresses or as records of them. */
function photosOf(image: unknown): string[] {
  const { imageUrls, urls, photos } = fieldsOf(image)
  const given = imageUrls ?? urls ?? photos ?? image
  const list: unknown[] = Array.isArray(given) ? given : isRecord(given) ? [given] : splitTexts(given)
  return list
    .map(photo => {
      const { url, imageUrl, path, fileUrl } = fieldsOf(photo)
      return isRecord(photo) ? textOf(url, imageUrl, path, fileUrl) : textOf(photo)
    })
    .filter(Boolean)
}

/** The whole file, as the agent hands it over. */
export function buildCreditSnapshot(file: Fields): CreditSnapshot {
  const info = fieldsOf(file.enterpriseInfo)
  const register = { ...fieldsOf(info.industrialBase), ...fieldsOf(file.industrialBase) }
  const records = Object.entries(KINDS).map(([key, { from }]) => [key, readRecords(key as RecordModuleKey, file[from])])
  return {
    business: readBusinessInfo({ registeredCapital: info.regCapital, industry: info.industryName, ...info, ...register }),
    photos: photosOf(file.enterpriseImage ?? info.enterpriseImage),
    records: Object.fromEntries(records),
  }
}
