import { dataOf, fieldsOf, numberOf, rowsOf, textFields, textOf } from '@/core/answer'
import { localDay, localTime } from '@/core/dates'
import { httpGet, httpPost } from '@/core/request'

/** How companies come onto the platform, are certified and are joined. Silent: each page tells by itself what went wrong. */
const ask = (path: string, query: object) => httpGet(`/client/enterprise/guide/${path}`, query, { silent: true, accept: true })
const send = (path: string, body: object) => httpPost(`/client/enterprise/guide/${path}`, body, { silent: true, accept: true })

/** A company on the platform. */
export interface EnterpriseJoinSearchHit {
  enterpriseId: string
  /** Its id in the register of companies. */
  enterpriseEsId: string
  enterpriseName: string
  legalPerson: string
  verifyStatus: string
  /** The user belongs to it. */
  joined: boolean
  /** The user has asked to join it, and waits for an answer. */
  pendingJoinApply: boolean
}

const companyTexts = (row: object) =>
  textFields(row, ['enterpriseId', 'enterpriseEsId', 'enterpriseName', 'legalPerson', 'verifyStatus'])

export const searchEnterprisesToJoin = async (keyword: string): Promise<EnterpriseJoinSearchHit[]> =>
  rowsOf(fieldsOf(await ask('join/search', { keyword })).data).map(row => ({
    ...companyTexts(row),
    joined: row.joined === true,
    pendingJoinApply: row.pendingJoinApply === true,
  }))

const REGISTRY_FACTS = [
  'enterpriseName',
  'legalPerson',
  'registeredCapital',
  'establishDate',
  'unifiedSocialCreditCode',
  'type',
  'status',
  'registeredAddress',
] as const

/** What the register tells of a company; texts are empty where it tells nothing. */
export type EnterpriseCreateGuideDetail = Record<(typeof REGISTRY_FACTS)[number], string>

/** A company of the register, whether the platform has it or not. */
export interface EnterpriseSearchHit extends EnterpriseJoinSearchHit, EnterpriseCreateGuideDetail {
  existsInSystem: boolean
}

const registryFacts = (row: object): EnterpriseCreateGuideDetail => {
  const facts = textFields(row, REGISTRY_FACTS)
  return { ...facts, establishDate: localDay(facts.establishDate) }
}

export const searchEnterprisesToCreate = async (keyword: string): Promise<EnterpriseSearchHit[]> =>
  rowsOf(fieldsOf(await ask('create/search', { keyword })).data).map(row => ({
    ...registryFacts(row),
    ...companyTexts(row),
    // 0 means yes.
    existsInSystem: numberOf(row.existsInSystem, 1) === 0,
    joined: numberOf(row.joined, 1) === 0,
    pendingJoinApply: row.pendingJoinApply === true,
  }))

export const getEnterpriseCreateGuideDetail = async (enterpriseEsId: string): Promise<EnterpriseCreateGuideDetail> =>
  registryFacts(dataOf(await ask('create/detail', { enterpriseEsId })))

export const saveEnterpriseCreateGuide = (enterpriseEsId: string) => send('create/save', { enterpriseEsId })

export const CERT_PAPERS = ['businessLicenseFileUrl', 'idCardFrontFileUrl', 'idCardBackFileUrl', 'idCardHandheldFileUrl'] as const
export type CertPaper = (typeof CERT_PAPERS)[number]

/** The pictures that certify a company: their addresses, empty where one is missing. */
export type CertPapers = Record<CertPaper, string>

/** How far the certification of a company is, and what it rests on. */
interface EnterpriseCertGuideDetail extends CertPapers {
  enterpriseVerifyStatus: string
  latestApplyVerifyStatus: string
  enterpriseRejectReason: string
  latestApplyRejectReason: string
  enterpriseApprovedTime: string
  legalPersonMobile: string
  mobileVerified: boolean
  agreementChecked: boolean
}

/** How the last certification that was handed in stands; empty without one. The company may still be certified by an earlier one. */
export async function getCertificationStatus(enterpriseEsId: string): Promise<string> {
  const { latestApplyVerifyStatus, enterpriseVerifyStatus } = dataOf(await ask('cert/detail', { enterpriseEsId }))
  return textOf(latestApplyVerifyStatus, enterpriseVerifyStatus)
}

export async function getEnterpriseCertGuideDetail(enterpriseEsId: string): Promise<EnterpriseCertGuideDetail> {
  const answer = fieldsOf(await ask('cert/detail', { enterpriseEsId }))
  // Without `data` the answer still reads "success", which is no word to show the user.
  if (!answer.data) throw new Error()
  const data = fieldsOf(answer.data)
  return {
    ...textFields(data, [
      ...CERT_PAPERS,
      'enterpriseVerifyStatus',
      'latestApplyVerifyStatus',
      'enterpriseRejectReason',
      'latestApplyRejectReason',
      'legalPersonMobile',
    ]),
    enterpriseApprovedTime: localTime(data.enterpriseApprovedTime),
    mobileVerified: numberOf(data.mobileVerified, 1) === 0,
    agreementChecked: numberOf(data.agreementChecked, 1) === 0,
  }
}

export const sendLegalPersonCode = (enterpriseEsId: string, phone: string) =>
  send('cert/mobile/code/send', { enterpriseEsId, phone })
export const verifyLegalPersonCode = (enterpriseEsId: string, phone: string, code: string) =>
  send('cert/mobile/code/verify', { enterpriseEsId, phone, code })

/** For whoever has proved the phone and accepted the agreement. */
export const submitEnterpriseCert = (enterpriseEsId: string, legalPersonMobile: string, papers: CertPapers) =>
  send('cert/submit', { enterpriseEsId, ...papers, legalPersonMobile, mobileVerified: 0, agreementChecked: 0 })

export interface JoinApplication {
  applicantName?: string
  applicantPosition?: string
  applyReason: string
}

export const applyJoinEnterprise = (enterpriseId: string, application: JoinApplication) =>
  send('join/apply', { enterpriseId, ...application })

/** A claimed company's certification as far as it is filled in. The server keeps it for everybody who works on it. */
interface EnterpriseCertDraft extends CertPapers {
  companyName: string
  creditCode: string
  registeredAddress: string
  legalPerson: string
}

export async function getCertDraftDetail(enterpriseEsId: string): Promise<EnterpriseCertDraft> {
  const answer = fieldsOf(await httpGet('/client/enterprise/guide/cert/draft/detail', { enterpriseEsId }, { silent: true }))
  const draft = answer.data ? fieldsOf(answer.data) : answer
  return {
    ...textFields(draft, CERT_PAPERS),
    companyName: textOf(draft.companyName, draft.enterpriseName, draft.name),
    creditCode: textOf(draft.creditCode, draft.unifiedSocialCreditCode, draft.organizationCode),
    registeredAddress: textOf(draft.registeredAddress, draft.address, draft.regAddress),
    legalPerson: textOf(draft.legalPerson, draft.legalRepresentative, draft.legalPersonName),
  }
}

const DRAFT_ACCEPTED = { zero: true, absent: true }
const sendDraft = (step: 'save' | 'submit', body: object) =>
  httpPost(`/client/enterprise/guide/cert/draft/${step}`, body, { silent: true, accept: DRAFT_ACCEPTED })

export const saveCertDraft = (enterpriseEsId: string, papers: CertPapers) =>
  sendDraft('save', { enterpriseEsId, agreementChecked: 0, ...papers })
export const submitCertDraft = (enterpriseEsId: string) => sendDraft('submit', { enterpriseEsId })
