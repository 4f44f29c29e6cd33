import { computed, ref } from 'vue'
import { currentIdentity, isSameIdentity } from '@/core/identity'
import { useLoad } from '@/core/useLoad'
import { keepIdentity } from '@/features/identity/ownIdentity'
import { identities, syncCurrentIdentity } from '@/features/identity/switchIdentity'
import { earlierMembership, findUnopened, type Earlier } from '@/features/payments/bought'
import { settlePayments } from '@/features/payments/settle'
import { heldMemberships } from './ladder'

/**
 * Who is to hold a membership that is bought here, whatever identity comes into use meanwhile, and what they hold by now.
 * `forcePerson`: a person, even where the user acts for a company.
 */
export function useHolder(forcePerson: boolean) {
  const opener = currentIdentity()
  const isCompany = !forcePerson && opener.identityType === 'COMPANY'
  const holder = computed(() =>
    identities.list.find(entry => (isCompany ? isSameIdentity(entry, opener) : entry.identityType === 'PERSON')),
  )

  const held = useLoad(async () => {
    await syncCurrentIdentity()
    return heldMemberships(holder.value ?? {}, isCompany)
  })

  /** What the user is told of a membership that is paid for, and not theirs yet. */
  const waiting = ref<string>()
  let loading: Promise<void> | undefined
  /** What has been paid for comes first: it would be offered again. */
  const loadHeld = () =>
    (loading ??= settlePayments()
      .then(() => held.run())
      .finally(() => {
        waiting.value = findUnopened()?.text
        loading = undefined
      }))
  const heldNow = () => Object.values(held.data ?? {}).find(Boolean)

  return {
    isCompany,
    holder,
    held,
    waiting,
    loadHeld,
    /** Loads again, and answers what speaks against another membership: one has begun or was renewed since, or has yet to begin. */
    async findEarlier(): Promise<Earlier | undefined> {
      const known = heldNow()
      await loadHeld()
      const { memberName: name = '', memberTime: date = '' } = heldNow() ?? {}
      if (!date || (name === known?.memberName && date === known.memberTime)) return findUnopened(holder.value)
      return earlierMembership(name, date)
    },
    keepInUse: (stopped: AbortSignal) => keepIdentity(holder.value ?? opener, stopped),
  }
}
