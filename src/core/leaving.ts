import { onScopeDispose } from 'vue'
import { confirm } from '@/platform/feedback'
import { closeOnBackPress, goBack, pressBack, usePage, type Page } from '@/platform/pages'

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
    keep: () => void (known = texts()),
  }
}

/** Whether the user agrees to lose what they have not saved. */
export const givesUp = () =>
  confirm({ text: '还有没保存的内容，离开后不会保留。', confirmText: '离开', cancelText: '继续填写', danger: true })

/** Whoever goes back from the page while something on it `isChanged` is asked first, as long as the calling component is there. */
export function askBeforeLosing(isChanged: () => boolean): void {
  const page = usePage()
  const { hasDraft } = page
  // Components of one page may go in any order.
  let isHere = true
  page.hasDraft = () => (isHere && isChanged()) || !!hasDraft?.()
  onScopeDispose(() => (isHere = false))
  closeOnBackPress(async () => (await givesUp()) && goBack(), isChanged)
}

/** Closes pages, once the user agrees where something half-written would go with them. */
export async function closePages(pages: readonly Page[], close: () => unknown): Promise<void> {
  if (!pages.some(({ hasDraft }) => hasDraft?.()) || (await givesUp())) close()
}

/** While the calling page sends something, a back press closes it only for those who no longer want to wait. */
export function holdWhileSending(isSending: () => boolean): void {
  closeOnBackPress(async () => {
    const stops = await confirm({ text: '正在提交，还没有结果。', confirmText: '停止等待', cancelText: '继续等待' })
    if (stops) (isSending() ? goBack : pressBack)()
  }, isSending)
}
