import { getMineIdentityItems } from '@/api/identity'
import { storage } from '@/platform/storage'
import type { IdentityChoice } from './useIdentityChoice'

/** Leaves the choice where the pages that verify an identity take it up. */
export async function saveIdentityChoice({ id, title }: IdentityChoice): Promise<void> {
  const items = await getMineIdentityItems().catch(() => [])
  storage.set(
    'hasPublicDisplay',
    items.some(item => item.displayFlag === 0),
  )
  storage.set('selectedJobTitle', title)
  storage.set('personIdentityItemId', id)
}
