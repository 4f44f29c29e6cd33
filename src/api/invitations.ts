import { dataOf, fieldsOf, numberOf, rowsOf, textOf, timeOf } from '@/core/answer'
import { resolveAssetUrl } from '@/core/assets'
import { httpGet } from '@/core/request'

/** The user's draws, and what brings more of them. */
interface DrawChanceSummary {
  availableDrawCount: number
  invitationUrl: string
  /** A picture of the link as a QR code. */
  qrCodeImageUrl: string
}

export async function fetchDrawChanceSummary(): Promise<DrawChanceSummary> {
  const answer = await httpGet('/client/invite/person/draw-chance/summary', undefined, { silent: true, accept: true })
  const outer = dataOf(answer)
  const data = outer.data ? fieldsOf(outer.data) : outer
  return {
    availableDrawCount: numberOf(data.availableDrawCount),
    invitationUrl: textOf(data.invitationUrl),
    qrCodeImageUrl: resolveAssetUrl(textOf(data.qrCodeImageUrl)),
  }
}

/** A friend whose registration brought the user draws. */
interface DrawChanceRecord {
  inviteePersonIdentityId: string
  maskedPhone: string
  /** In milliseconds; 0 when unknown. */
  effectiveTime: number
}

export async function fetchDrawChanceRecords(): Promise<DrawChanceRecord[]> {
  const answer = await httpGet('/client/invite/person/draw-chance/records', undefined, { silent: true, accept: true })
  return rowsOf(answer).map(row => ({
    inviteePersonIdentityId: textOf(row.inviteePersonIdentityId),
    maskedPhone: textOf(row.maskedPhone),
    effectiveTime: timeOf(row.effectiveTime),
  }))
}
