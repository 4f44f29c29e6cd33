import { shallowReactive } from 'vue'
import { getNextPerson } from '@/api/socialProfiles'
import { LOAD_PATIENCE_MS, retryWhenSignedIn } from '@/core/useLoad'
import { readPersonProfile, type PersonProfile } from '@/features/people/personProfile'
import { showToast } from '@/platform/feedback'
import { within } from '@/platform/pause'

/** How long a card that has left waits for the next one. */
const PATIENCE_MS = 640

/** One person on screen and the next one below, fetched ahead. */
export function usePersonDeck() {
  const deck = shallowReactive({
    current: undefined as PersonProfile | undefined,
    next: undefined as PersonProfile | undefined,
    loading: false,
    /** The last load ended with nobody, or without an answer. */
    empty: false,
    failed: false,
    load,
    advance,
  })

  /** Answers of before a new beginning are not heard. */
  let run = 0
  let prefetch: Promise<void> = Promise.resolve()

  const fetchAfter = async (person?: PersonProfile, isAhead = false) => {
    const found = await getNextPerson(person?.clientAccountId, isAhead)
    return found && readPersonProfile(found)
  }

  function show(person: PersonProfile) {
    const current = run
    Object.assign(deck, { current: person, next: undefined })
    prefetch = fetchAfter(person, true).then(
      next => {
        if (current === run && deck.current === person && next?.clientAccountId !== person.clientAccountId) deck.next = next
      },
      () => undefined,
    )
  }

  /** Begins anew. */
  async function load() {
    const current = ++run
    Object.assign(deck, { current: undefined, next: undefined, loading: true, empty: false, failed: false })
    try {
      const person = await within(LOAD_PATIENCE_MS, fetchAfter())
      if (current !== run) return
      if (person) show(person)
      else deck.empty = true
    } catch {
      if (current === run) deck.failed = true
    } finally {
      if (current === run) deck.loading = false
    }
  }

  /** Makes the next person the current one. False when there is none, which the user is told, or when they are late. */
  async function advance(): Promise<boolean> {
    const current = run
    const before = deck.current
    const isLate = new Promise<true>(resolve => setTimeout(resolve, PATIENCE_MS, true))
    if (!deck.next && (await Promise.race([prefetch, isLate]))) return false
    try {
      const next = deck.next ?? (await fetchAfter(before))
      if (current !== run) return false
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

  retryWhenSignedIn(() => deck.failed, load)
  return deck
}
