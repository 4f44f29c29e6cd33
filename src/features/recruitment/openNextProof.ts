import { getRecruitEntryStatus } from '@/api/recruitment'
import { toastError } from '@/core/toasts'
import { whileLoading } from '@/core/waiting'
import { openPage } from '@/platform/pages'

/** Leads to what the user has yet to prove before they can hire: first their name, then what they are in their company. */
export async function openNextProof(whenProved?: () => unknown): Promise<void> {
  try {
    const status = await whileLoading(getRecruitEntryStatus)
    if (!status) return
    if (!status.realNameVerified) openPage('/packageTalent/pages/identityVerify/identityVerify?from=talentOnboarding')
    else if (status.enterpriseVerified && whenProved) whenProved()
    else openPage('/packageTalent/pages/businessVerify/bussinessVerify')
  } catch (error) {
    toastError(error, '网络异常，请稍后重试')
  }
}
