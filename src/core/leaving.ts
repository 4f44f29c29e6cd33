import { onScopeDispose } from 'vue'
import { translateText } from '@/i18n'
import { confirm } from '@/platform/feedback'
import { closeOnBackPress, currentPage, goBack, usePage, type Page } from '@/platform/pages'

/**
 * A list as the user has it, with what others have added and removed since. `before`: what the server may have held then; an entry
 * that it held in any case, and holds no more, was removed elsewhere.
 */
export function joinedList<T>(own: readonly T[], before: readonly (readonly T[])[], now: readonly T[]): T[] {
  const isIn = (one: T) => (list: readonly T[]) => list.some(other => JSON.stringify(other) === JSON.stringify(one))
  return [
    ...own.filter(one => isIn(one)(now) || !before.every(isIn(one))),
    ...now.filter(one => !isIn(one)(own) && !before.some(isIn(one))),
  ]
}

/**
 * Tells what has changed in `values` since the server, or the page, last had them all. Of the `lists`, each entry is a change of its
 * own.
 */
export function changesIn<Values extends object>(values: Values, lists: readonly string[] = []) {
  const texts = () => new Map(Object.entries(values).map(([name, value]) => [name, JSON.stringify(value)]))
  /** What the server had last, and what was sent since without an answer. */
  let held = [texts()]
  const changed = () =>
    Object.fromEntries(
      Object.entries(values).filter(([name, value]) => held.some(state => state.get(name) !== JSON.stringify(value))),
    )
  return {
    /** Whether the user would lose something. What was undefined doesn't count: the page may have chosen it for them. */
    isChanged: () => Object.keys(changed()).some(name => held[0]!.get(name) !== undefined),
    changed: changed as () => Partial<Values>,
    /** The values as they are now, to be sent; hand them to `keep` once the server has taken them. */
    sent() {
      const sent = texts()
      held.push(sent)
      return sent
    },
    keep: (stored = texts()) => void (held = [stored]),
    /** Takes over what the server holds by now. What has changed here stays as it is, and counts as changed. */
    follow(stored: Partial<Values>) {
      const own = changed()
      const before = held
      Object.assign(values, stored)
      held = [new Map([...before[0]!, ...[...texts()].filter(([name]) => name in stored)])]
      const now = new Map(Object.entries(values))
      const joined = (name: string) => {
        const known = before.map(state => JSON.parse(state.get(name)!))
        return joinedList(own[name], known, now.get(name))
      }
      for (const name in own) Object.assign(values, { [name]: lists.includes(name) ? joined(name) : own[name] })
    },
  }
}

/** Whether the user agrees to lose what they have not saved, on the page `title` if that is not the one in front. */
export const givesUp = (title = '') =>
  confirm({
    text: title
      ? translateText('“{title}”里还有没保存的内容，离开后不会保留。', { title: translateText(title) })
      : '还有没保存的内容，离开后不会保留。',
    confirmText: '离开',
    cancelText: '继续填写',
    danger: true,
  })

/**
 * While something `isChanged` on the calling page, that page waits below the sign-in when the session ends, and nobody closes it from
 * elsewhere unasked.
 */
export function markDraft(isChanged: () => boolean): void {
  const page = usePage()
  const { hasDraft } = page
  // Components of one page may go in any order.
  let isHere = true
  page.hasDraft = () => (isHere && isChanged()) || !!hasDraft?.()
  onScopeDispose(() => (isHere = false))
}

/**
 * Guards what is half-written on the calling page, as long as the calling component is there: whoever goes back while something
 * `isChanged` is asked first, and so are those who go to a tab or open a link. When the session ends, the page waits below the
 * sign-in. Pages that keep their drafts by themselves need none of this.
 */
export function askBeforeLosing(isChanged: () => boolean): void {
  markDraft(isChanged)
  closeOnBackPress(async () => (await givesUp()) && goBack(), isChanged)
}

/** Closes pages, once the user agrees where something half-written would go with them. Answers the page of that, if they don't. */
export async function closePages(pages: readonly Page[], close: () => unknown): Promise<Page | undefined> {
  const written = pages.findLast(({ hasDraft }) => hasDraft?.())
  if (written && !(await givesUp(written === currentPage() ? '' : written.title))) return written
  close()
}
