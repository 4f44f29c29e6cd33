import { submitIdentitySelection, submitPersonalVerify, type IdentityProof } from '@/api/identity'
import { numericId, textOf } from '@/core/answer'
import { findProved, proveOnce } from '@/features/identity/proveOnce'
import { storage } from '@/platform/storage'

/** What the pages of the guide hand on to each other. */
export const guideText = (key: string): string => textOf(storage.get(key))

/** What people in public institutions are, where no page before has said more. */
export const OFFICIAL = '政府机关·干部'
export const OFFICIAL_TYPE = { accountType: '单位', identityType: OFFICIAL }

/** Where officials and scholars stand. */
export const PLACES = {
  行政级别: ['部级', '司局级', '处级', '科级'],
  学术职称: ['正高级', '副高级', '中级', '初级', '高级工程师', '工程师', '助理工程师'],
}

interface Selection {
  /** Both types are used only where an earlier page of the guide has stored none. */
  accountType?: string
  identityType?: string
  organizationName: string
  position: string
}

/** Tells the server who the user is, unless a page before has done so in the same words. */
export async function selectIdentity({
  accountType = '个人',
  identityType = '企业法人、股东、实控人、高管、员工',
  organizationName,
  position,
}: Selection): Promise<void> {
  const selection = {
    accountType: guideText('accountType') || accountType,
    identityType: guideText('identitySummary') || identityType,
    organizationName,
    position,
  }
  const words = JSON.stringify(selection)
  if (guideText('selectedIdentity') === words) return
  storage.set('identityTypeId', await submitIdentitySelection(selection))
  storage.set('selectedIdentity', words)
  storage.set('unitName', organizationName)
  storage.set('unitRole', position)
}

const prove = proveOnce(submitPersonalVerify)

/** Sends the proof of the identity that the user has chosen last, unless the server has just that and has not turned it down. */
export async function proveIdentity(proofs: readonly IdentityProof[]): Promise<void> {
  const personIdentityItemId = numericId(storage.get('identityTypeId'))
  if (!personIdentityItemId) throw new Error('缺少身份信息，请返回重新选择')
  const words = JSON.stringify([personIdentityItemId, proofs])
  if (guideText('provedIdentity') === words && (await findProved(personIdentityItemId))) return
  await prove({ personIdentityItemId, proofs, fileType: 'image' })
  storage.set('provedIdentity', words)
}

/** A position made of parts. What is known of the user already counts when it says the same and more. */
export function positionOf(...parts: string[]): string {
  const position = parts.filter(Boolean).join('·')
  const summary = guideText('identitySummary')
  const saysMore = parts.some(part => part && summary.includes(part)) && summary.length > position.length
  return saysMore ? summary : position || summary
}
