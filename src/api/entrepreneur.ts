import { dataOf, fieldsOf, rowsOf, textOf } from '@/core/answer'
import { httpGet, httpPost } from '@/core/request'

/** Papers of a certification, by the server's names for them. */
export type CertMaterial = 'business_license' | 'job_proof'

const fileOf = (source: unknown, type: CertMaterial): string =>
  textOf(rowsOf(fieldsOf(source).fileList).find(({ fileType }) => fileType === type)?.fileUrl)

/** What the user's identity certification tells of their company; texts are empty where it tells nothing. */
export interface EntrepreneurPrefill {
  organizationName: string
  identityName: string
  jobProof: string
  /** The proof has been seen, wherever it is now. */
  isProved: boolean
}

/** Silent, as all of these: the page says itself that it could not load. */
export async function getEntrepreneurPrefill(): Promise<EntrepreneurPrefill> {
  const data = dataOf(await httpGet('/client/entrepreneur/member/prefill', undefined, { silent: true }))
  const jobProof = fileOf(data, 'job_proof')
  return {
    organizationName: textOf(data.organizationName),
    identityName: textOf(data.identityName),
    jobProof,
    isProved: !!jobProof || data.verifyStatus === '已认证',
  }
}

/** The user's application for an entrepreneur's membership; all texts are empty before there is one. */
export interface EntrepreneurApplyDetail {
  applyId: string
  organizationName: string
  identityName: string
  businessLicense: string
  jobProof: string
  status: 'passed' | 'reviewing' | 'rejected'
  /** It has passed, and its membership is over. */
  hasEnded: boolean
  packageName: string
  rejectReason: string
  canEdit: boolean
}

export async function getEntrepreneurApplyDetail(): Promise<EntrepreneurApplyDetail> {
  const data = dataOf(await httpGet('/client/entrepreneur/member/apply/detail', undefined, { silent: true }))
  return {
    applyId: textOf(data.applyId),
    organizationName: textOf(data.organizationName),
    identityName: textOf(data.identityName),
    businessLicense: fileOf(data, 'business_license'),
    jobProof: fileOf(data, 'job_proof'),
    status: data.hasActiveMember === true ? 'passed' : data.verifyStatus === '已驳回' ? 'rejected' : 'reviewing',
    hasEnded: data.hasActiveMember !== true && !['审核中', '已驳回'].includes(textOf(data.verifyStatus)),
    packageName: textOf(data.packageName),
    rejectReason: textOf(data.rejectReason),
    canEdit: data.canEdit !== false,
  }
}

const send = (path: string, body: object): Promise<unknown> =>
  httpPost(`/client/entrepreneur/member/${path}`, body, { silent: true, accept: { zero: true, flags: true } })

/** `applyId` is null for the first application. */
export const submitEntrepreneurApply = (body: {
  applyId: string | null
  identityName: string
  organizationName: string
  files: { fileType: CertMaterial; fileUrl: string; sortNum: number }[]
}): Promise<unknown> => send('apply/submit', body)

/** A company to which an entrepreneur can give a membership. */
interface GrantEnterpriseHit {
  enterpriseId: string
  enterpriseEsId: string
  enterpriseName: string
  logo: string
  /** Where it is, what it does and whether it is verified. */
  facts: string
}

export async function searchGrantEnterprises(keyword: string): Promise<GrantEnterpriseHit[]> {
  const answer = await httpGet('/client/entrepreneur/member/grant/search', { keyword }, { silent: true })
  return rowsOf(fieldsOf(answer).data).map(row => ({
    enterpriseId: textOf(row.enterpriseId),
    enterpriseEsId: textOf(row.enterpriseEsId),
    enterpriseName: textOf(row.enterpriseName, row.shortName),
    logo: textOf(row.logo),
    facts: [row.region, row.industry, row.verifyStatus]
      .map(fact => textOf(fact))
      .filter(Boolean)
      .join(' | '),
  }))
}

export const submitEntrepreneurGrant = (
  enterprise: Pick<GrantEnterpriseHit, 'enterpriseId' | 'enterpriseEsId' | 'enterpriseName'>,
  grantId?: string,
): Promise<unknown> => {
  const { enterpriseId, enterpriseEsId, enterpriseName } = enterprise
  return send('grant/submit', { grantId, enterpriseId, enterpriseEsId, enterpriseName })
}
