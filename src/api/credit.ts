import {
  cleanText,
  dataOf,
  fieldsOf,
  firstOf,
  numberOf,
  numericId,
  rowsOf,
  splitTexts,
  textOf,
  type Fields,
  type NumericId,
} from '@/core/answer'
import { httpDelete, httpGet, httpPost, httpPut } from '@/core/request'

const BASE = '/client/creditinvestigation'

/**
 * The modules of a company's credit file that its administrator keeps: where the overview tells of each, what it counts, and the
 * code under which it is shown to the public.
 */
export const CREDIT_PROFILE_MODULES = [
  { key: 'qual', field: 'qualificationCertification', unit: '{count}项', publicType: 1 },
  { key: 'shareholder', field: 'shareholderInfo', unit: '{count}人', publicType: 0 },
  { key: 'exec', field: 'executiveTeam', unit: '{count}人', publicType: 2 },
  { key: 'product', field: 'productServiceInfo', unit: '{count}项', publicType: 3 },
  { key: 'finance', field: 'financialOverview', unit: '{count}项', publicType: 4 },
  { key: 'image', field: 'imageDeed', unit: '{count}项', publicType: 5 },
] as const

const UNFILLED = '未填'

/** What a module holds, in a word: "3人". Counts are written by the pattern `unit`. */
export function creditModuleBadge(unit: string, { countText, dataCount, content }: Fields): string {
  if (textOf(countText)) return textOf(countText)
  if (firstOf(dataCount) !== undefined)
    return numberOf(dataCount) > 0 ? unit.replace('{count}', String(numberOf(dataCount))) : UNFILLED
  return textOf(content) || UNFILLED
}

const VERIFY_STATES = {
  pending: ['0', 'PENDING', 'WAIT', 'WAITING', '待核验'],
  pass: ['1', 'PASS', 'APPROVED', 'SUCCESS', '核验通过'],
  fail: ['2', 'FAIL', 'FAILED', 'REJECT', 'REJECTED', '核验失败'],
}
type VerifyState = keyof typeof VERIFY_STATES

export function creditModuleVerifyState(entry: Fields): VerifyState {
  const { verifyStatus, verificationStatus, auditStatus, verifyResult, verificationResult } = entry
  const status = textOf(verifyStatus, verificationStatus, auditStatus, verifyResult, verificationResult)
  for (const state of ['pending', 'pass', 'fail'] as const) if (VERIFY_STATES[state].includes(status)) return state
  if (entry.hasPendingVerify === true) return 'pending'
  return entry.verifyFailed === true || entry.hasVerifyFailed === true || entry.verifyPass === false ? 'fail' : 'pass'
}

export interface CreditOverviewModule {
  badge: string
  isFilled: boolean
  verifyState: VerifyState
  isPublic: boolean
}

type CreditModuleKey = (typeof CREDIT_PROFILE_MODULES)[number]['key']
type CreditOverview = Record<CreditModuleKey, CreditOverviewModule>

export async function getCreditInfoOverview(esId: string, options?: { silent: true }): Promise<CreditOverview> {
  const overview = dataOf(await httpGet(`${BASE}/info/overview`, { esId }, options))
  const modules = CREDIT_PROFILE_MODULES.map(({ key, field, unit }) => {
    const entry = fieldsOf(overview[field])
    const badge = creditModuleBadge(unit, entry)
    const isPublic = numberOf(entry.isPublic) === 1
    return [key, { badge, isFilled: badge !== UNFILLED, verifyState: creditModuleVerifyState(entry), isPublic }]
  })
  return Object.fromEntries(modules) as CreditOverview
}

/** How many modules of the company's credit file are filled in. Silent. */
export const countFilledModules = async (esId: string): Promise<number> =>
  Object.values(await getCreditInfoOverview(esId, { silent: true })).filter(({ isFilled }) => isFilled).length

export const setCreditModulePublic = (esId: string, type: number, isPublic: boolean): Promise<unknown> =>
  httpPut(`${BASE}/info/public`, { id: esId, isPublic: isPublic ? 1 : 0, type }, { sets: `credit/${esId}/public/${type}` })

/** Tells the server what the register has wrong about the company. */
export const submitCreditObjection = (esId: string, dissent: string): Promise<unknown> =>
  httpPost(`${BASE}/info`, { id: esId, dissent })

/** Lets somebody else fill in the company's credit file. */
export const getCreditFillInviteToken = async (esId: string): Promise<string> =>
  cleanText(fieldsOf(await httpGet(`${BASE}/info/fill-qualification`, { esId })).data)

/** The records of one part of a company's credit file, under the server's names for their fields. */
export interface CreditRecords {
  list(esId: string): Promise<Fields[]>
  create(esId: string, record: Fields): Promise<unknown>
  update(id: string, record: Fields): Promise<unknown>
  delete(id: string): Promise<unknown>
}

function recordsAt(name: string, idOf: (id: string) => NumericId = numericId): CreditRecords {
  const path = `${BASE}/${name}`
  return {
    list: async esId => rowsOf(await httpGet(`${path}/list`, { esId })),
    create: (esId, record) => httpPost(path, { ...record, id: esId }),
    update: (id, record) => httpPut(`${path}/${encodeURIComponent(id)}`, { ...record, id: idOf(id) }),
    delete: id => httpDelete(`${path}/${encodeURIComponent(id)}`),
  }
}

const getEnterpriseImage = async (esId: string, unasked = false): Promise<Fields> =>
  dataOf(await httpGet(`${BASE}/image/info`, { esId }, { unasked }))

export const CREDIT_RECORDS = {
  qual: recordsAt('qualificationcertification'),
  shareholder: recordsAt('shareholderinfo'),
  exec: recordsAt('executiveteam'),
  product: recordsAt('productservice'),
  deed: { ...recordsAt('deed', String), list: async esId => rowsOf((await getEnterpriseImage(esId)).deep) },
  /** One for each company, which every saving replaces: it goes without an id. */
  finance: {
    ...recordsAt('financialoverview'),
    list: async esId => [{ ...dataOf(await httpGet(`${BASE}/financialoverview/info`, { esId })), id: undefined }],
  },
} satisfies Record<string, CreditRecords>

/** All photos of a company; the server keeps them as one record. */
export interface CreditPhotoSet {
  /** Empty as long as there is no such record. */
  id: string
  urls: string[]
}

/** `unasked`: nobody waits for them. */
export async function getCompanyPhotos(esId: string, unasked = false): Promise<CreditPhotoSet> {
  const image = fieldsOf((await getEnterpriseImage(esId, unasked)).image)
  return { id: textOf(image.id), urls: splitTexts(image.imageUrls) }
}

/** Answers the id of the record that now holds them. */
export const saveEnterpriseImage = async (esId: string, urls: readonly string[]): Promise<string> =>
  textOf(fieldsOf(await httpPost(`${BASE}/image`, { id: esId, imageUrls: urls.join(), userRemark: '' })).data)

export const deleteEnterpriseImage = (id: string): Promise<unknown> => httpDelete(`${BASE}/image/${encodeURIComponent(id)}`)
