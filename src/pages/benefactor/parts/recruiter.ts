import type { AccountIdentity } from '@/api/identity'
import { isEnterpriseVerifyFailed } from '@/features/companies/joining/verification'

/** The side of the talent tab on show. What the user is to the open recruiting board is another matter. */
export type TalentSide = 'recruiter' | 'seeker'

const UNVERIFIED = /审核中|认证中|待审核|未认证|认证失败|已驳回|未通过|不通过/

/** Only companies whose verification has not failed or is under way look for people; the server has the last word. */
export function whyNotRecruiter({ identityType, verifyStatus, subTitle }: AccountIdentity): string | undefined {
  if (identityType !== 'COMPANY') return '请选择已认证的企业身份'
  const isRefused = UNVERIFIED.test(`${verifyStatus} ${subTitle}`) || isEnterpriseVerifyFailed(verifyStatus)
  return isRefused ? '该企业身份仍在审核中' : undefined
}
