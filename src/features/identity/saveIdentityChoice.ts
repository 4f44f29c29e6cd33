import { getMineIdentityItems } from '@/api/identity'
import { whileLoading } from '@/core/waiting'
import { storage } from '@/platform/storage'
import type { IdentityChoice } from './useIdentityChoice'

/** Leaves the choice where the pages that verify an identity take it up; false if the user has not waited for it. */
export async function saveIdentityChoice({ id, title }: IdentityChoice): Promise<boolean> {
  const items = await whileLoading(() => getMineIdentityItems().catch(() => []))
  if (!items) return false
  storage.set(
    'hasPublicDisplay',
    items.some(item => item.displayFlag === 0),
  )
  storage.set('selectedJobTitle', title)
  storage.set('personIdentityItemId', id)
  return true
}
