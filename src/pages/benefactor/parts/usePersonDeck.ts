import { shallowReactive } from 'vue'
import { getNextPerson, getSocialProfileDetail } from '@/api/socialProfiles'
import { LOAD_PATIENCE_MS, usePatience } from '@/core/patience'
import { readPersonProfile, type PersonProfile } from '@/features/people/personProfile'
import { showToast } from '@/platform/feedback'
import { pause, within } from '@/platform/pause'

/** How long a card that has left waits for the one that is on its way. */
const PREFETCH_PATIENCE_MS = 640

/** One person on screen and the next one below, fetched ahead. */
export function usePersonDeck() {
  const deck = shallowReactive({
    current: undefined as PersonProfile | undefined,
    next: undefined as PersonProfile | undefined,
    loading: false,
    failed: false,
    reason: '',
    /** There is nobody. */
    empty: false,
    load,
    advance,
    renewRelations,
  })
  const patience = usePatience(deck)
  let prefetch = Promise.resolve()

  const fetchAfter = async (person?: PersonProfile, isAhead = false) => {
    const found = await getNextPerson(person?.clientAccountId, isAhead)
    return found && shallowReactive(readPersonProfile(found))
  }

  function show(person: PersonProfile) {
    Object.assign(deck, { current: person, next: undefined })
    prefetch = fetchAfter(person, true).then(
      next => {
        if (deck.current === person && next?.clientAccountId !== person.clientAccountId) deck.next = next
      },
      () => undefined,
    )
  }

  /** Begins anew. */
  function load(): Promise<void> {
    Object.assign(deck, { current: undefined, next: undefined, failed: false, empty: false })
    return patience.ask(fetchAfter, person => (person ? show(person) : (deck.empty = true)), { same: true })
  }

  /** Makes the next person the current one. False when there is none, which the user is told, or when they are late. */
  async function advance(): Promise<boolean> {
    const before = deck.current
    const isLate = pause(PREFETCH_PATIENCE_MS).then(() => true)
    if (!deck.next && (await Promise.race([prefetch, isLate]))) return false
    try {
      const next = deck.next ?? (await within(LOAD_PATIENCE_MS, fetchAfter(before)))
      if (deck.current !== before) return false
      if (next && next.clientAccountId !== before?.clientAccountId) {
        show(next)
        return true
      }
      showToast('没有更多的了')
    } catch {
      showToast('网络错误，请稍后再试')
    }
    return false
  }

  /** The user may have asked them, or become their friend, meanwhile. */
  function renewRelations() {
    for (const person of [deck.current, deck.next]) {
      if (!person) continue
      const { status: friendRelationStatus, name: friendRelationStatusName } = person.relation
      getSocialProfileDetail(person.clientAccountId, true).then(
        found => (person.relation = readPersonProfile({ friendRelationStatus, friendRelationStatusName, ...found }).relation),
        () => undefined,
      )
    }
  }

  return deck
}
