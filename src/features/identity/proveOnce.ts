import { getMineIdentityItems, type IdentityItem } from '@/api/identity'
import type { NumericId } from '@/core/answer'
import { createOnce } from '@/core/createOnce'

/** The identity, as long as the server looks at its proof or has taken it. */
export async function findProved(personIdentityItemId: NumericId): Promise<IdentityItem | undefined> {
  const item = (await getMineIdentityItems()).find(entry => entry.personIdentityItemId === personIdentityItemId)
  return item && ['审核中', '已认证'].includes(item.verifyStatus) ? item : undefined
}

/** Sends the proof of an identity, or its correction. The server takes one, also from whoever has not heard that it did. */
export const proveOnce = <Sent extends { personIdentityItemId: NumericId }>(create: (sent: Sent) => Promise<unknown>) =>
  createOnce({
    create,
    find: ({ personIdentityItemId }: Sent) => findProved(personIdentityItemId),
  })
