import { onScopeDispose } from 'vue'
import { translateText } from '@/i18n'
import { confirm } from '@/platform/feedback'
import { closeOnBackPress, currentPage, goBack, usePage, type Page } from '@/platform/pages'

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
