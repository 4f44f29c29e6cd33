import { inject, onMounted, onScopeDispose, type InjectionKey } from 'vue'
import { addBackHandler, currentPage, isShown, type Page } from './stack'

export const pageKey: InjectionKey<Page> = Symbol('page')

/**
 * The page that the calling component stands in, with its route, query and channel. A page loads when its set-up runs,
 * is ready when it is mounted and unloads when it is unmounted; the hooks below tell the rest.
 */
export function usePage(): Page {
  const page = inject(pageKey, undefined) ?? currentPage()
  if (!page) throw new Error('No page is open')
  return page
}

/**
 * Runs at the first display, at every return from a page above or another tab, and when the app comes back to the front.
 * `isLate`: for what may come after its page; it then runs at once, too.
 */
export function onPageShow(run: () => void, { isLate = false } = {}): void {
  const page = usePage()
  onScopeDispose(page.events.on('show', run))
  if (isLate && isShown(page)) onMounted(run)
}
export const onPageHide = (run: () => void): void => onScopeDispose(usePage().events.on('hide', run))
export const onPageScroll = (run: () => void): void => onScopeDispose(usePage().events.on('scroll', run))
/** A press on the button of the system bar. */
export const onBarButton = (run: () => void): void => onScopeDispose(usePage().events.on('button', run))

/**
 * For what lies over a page: while `isOpen`, a back press closes it and not the page. `isKey`: it came from the phone's back key.
 * What leaves the page's own back button in sight closes with that key alone.
 */
export const closeOnBackPress = (close: () => unknown, isOpen: (isKey: boolean) => unknown = () => true): void =>
  onBackPress(isKey => {
    const holds = !!isOpen(isKey)
    if (holds) close()
    return holds
  })

/** Asked before a back press, a swipe or the browser's back button closes the page, or any page; answer true to stay. */
export const onBackPress = (holds: Page['backHandlers'][number]): void =>
  onScopeDispose(addBackHandler(holds, inject(pageKey, undefined)?.backHandlers))
