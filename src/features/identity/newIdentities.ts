import { getMineIdentityItems } from '@/api/identity'
import { newIn } from '@/core/createOnce'

/** Finds an identity that the user has been given since this was called. */
export function newIdentities() {
  const findNew = newIn(async () => (await getMineIdentityItems()).map(item => ({ ...item, id: item.personIdentityItemId })))
  return (organization: string) => findNew(({ organizationName }) => organizationName === organization)
}
