import { storage } from '@/platform/storage'

/** The keys of each AI page: where a request waits for quota, and where the page learns that some was bought. */
export const QUOTA_WAITS = {
  longConversation: { pending: 'longConvPendingQuotaRecharge', success: 'longConvQuotaRechargeSuccess' },
  generateContent: { pending: 'generateContentPendingQuotaRecharge', success: 'generateContentQuotaRechargeSuccess' },
}
export type QuotaScene = keyof typeof QUOTA_WAITS

/** Tells every page on which something waits; `rechargePercent` is a part of the standard quota. */
export function markQuotaRecharged(rechargePercent: number): void {
  for (const { pending, success } of Object.values(QUOTA_WAITS))
    if (storage.get(pending)) storage.set(success, { rechargedAt: Date.now(), rechargePercent })
}

export const forgetQuotaWait = (scene: QuotaScene): void => Object.values(QUOTA_WAITS[scene]).forEach(storage.remove)
