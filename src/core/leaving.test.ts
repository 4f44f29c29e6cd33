import { createApp, effectScope } from 'vue'
import { expect, test } from 'vitest'
import { currentPage, pageKey, relaunch, setPageRoutes } from '@/platform/pages'
import { askBeforeLosing } from './leaving'
import { PAGE_ROUTES } from './routes'

test('a form still guards its page when another one, opened before it, is gone', () => {
  setPageRoutes(PAGE_ROUTES)
  relaunch('pages/home/home')
  const page = currentPage()!
  const [saved, changed] = [effectScope(), effectScope()]
  const app = createApp({
    setup() {
      saved.run(() => askBeforeLosing(() => false))
      changed.run(() => askBeforeLosing(() => true))
      return () => null
    },
  })
  app.provide(pageKey, page)
  app.mount(document.createElement('div'))
  saved.stop()
  expect(page.hasDraft!()).toBe(true)
  changed.stop()
  expect(page.hasDraft!()).toBe(false)
})
