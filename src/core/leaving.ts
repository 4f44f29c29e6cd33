import { onScopeDispose } from 'vue'
import { translateText } from '@/i18n'
import { confirm } from '@/platform/feedback'
import { closeOnBackPress, currentPage, goBack, usePage, type Page } from '@/platform/pages'

/**
 * Tells what the user has changed of `values` since the server, or the page, last had them all. What was undefined doesn't count:
 * the page may choose it for them.
 */
export function changesIn<Values extends object>(values: Values) {
  const texts = () => new Map(Object.entries(values).map(([name, value]) => [name, JSON.stringify(value)]))
  let known = texts()
  const changed = () =>
    Object.entries(values).filter(([name, value]) => known.get(name) !== undefined && JSON.stringify(value) !== known.get(name))
  return {
    isChanged: () => changed().length > 0,
    changed: () => Object.fromEntries(changed()) as Partial<Values>,
    /** The values as they are now; hand them to `keep` once the server has taken them. */
    sent: texts,
    keep: (stored = texts()) => void (known = stored),
    /** Takes over what the server holds by now. What the user has changed stays as they have it, and counts as changed. */
    follow(stored: Partial<Values>) {
      const own = changed()
      Object.assign(values, stored)
      for (const name of Object.keys(stored)) known.set(name, JSON.stringify(values[name as keyof Values]))
      Object.assign(values, Object.fromEntries(own))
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
 * Guards what is half-written on the calling page, as long as the calling component is there: whoever goes back while something
 * `isChanged` is asked first, and so are those who go to a tab or open a link. When the session ends, the page waits below the
 * sign-in. Pages that keep their drafts by themselves need none of this.
 */
export function askBeforeLosing(isChanged: () => boolean): void {
  const page = usePage()
  const { hasDraft } = page
  // Components of one page may go in any order.
  let isHere = true
  page.hasDraft = () => (isHere && isChanged()) || !!hasDraft?.()
  onScopeDispose(() => (isHere = false))
  closeOnBackPress(async () => (await givesUp()) && goBack(), isChanged)
}

/** Closes pages, once the user agrees where something half-written would go with them. Answers the page of that, if they don't. */
export async function closePages(pages: readonly Page[], close: () => unknown): Promise<Page | undefined> {
  const written = pages.findLast(({ hasDraft }) => hasDraft?.())
  if (written && !(await givesUp(written === currentPage() ? '' : written.title))) return written
  close()
}
