import { currentPage } from '@/platform/pages'
import { routeOf } from './routes'

/** Puts the title of the page in front back; a publishing form opened to edit an item says so. */
export function applyPageTitle(): void {
  const page = currentPage()
  const route = routeOf(page?.route ?? '')
  if (!page || !route?.titleText || route.fixedTitle) return
  const editing = page.query.mode === 'edit' && route.titleText.startsWith('发布-')
  page.title = editing ? route.titleText.replace('发布-', '编辑-') : route.titleText
}
