import { findCreditDetail, getCreditOverviewDetail, readCreditDetail, type CreditOverviewDetail } from '@/api/creditReports'
import { fieldsOf, isRecord, jsonOf } from '@/core/answer'
import { storage } from '@/platform/storage'

/** What the history of questions hands over: what the user was told of the company then. */
function takeHandedOver(): CreditOverviewDetail | undefined {
  const told = fieldsOf(jsonOf(fieldsOf(storage.get('creditDetailData')).info))
  storage.remove('creditDetailData')
  return isRecord(told.overviewInfo) ? readCreditDetail(told) : undefined
}

export async function loadCreditDetail(
  { name, esId }: { name: string; esId: string },
  isFromHistory: boolean,
): Promise<CreditOverviewDetail> {
  if (esId) return getCreditOverviewDetail(esId)
  return (isFromHistory && takeHandedOver()) || findCreditDetail(name)
}
