import { getMineIdentityItems } from '@/api/identity'
import type { NumericId } from '@/core/answer'
import { createOnce } from '@/core/createOnce'

/** Sends the proof of an identity, or its correction. The server takes one, also from whoever has not heard that it did. */
export const proveOnce = <Sent extends { personIdentityItemId: NumericId }>(create: (sent: Sent) => Promise<unknown>) =>
  createOnce({
    create,
    async find({ personIdentityItemId }: Sent) {
      const item = (await getMineIdentityItems()).find(entry => entry.personIdentityItemId === personIdentityItemId)
      return item && ['审核中', '已认证'].includes(item.verifyStatus) ? item : undefined
    },
  })
