import { createApp, effectScope } from 'vue'
import { expect, test } from 'vitest'
import { currentPage, pageKey, relaunch, setPageRoutes } from '@/platform/pages'
import { askBeforeLosing, changesIn } from './leaving'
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

test('what the user has changed stays, and all else follows the server', () => {
  const values = { bio: '', knowledge: '' }
  const { follow, isChanged, keep } = changesIn(values)
  follow({ bio: '做陶瓷', knowledge: '旧的' })
  expect(isChanged()).toBe(false)
  values.bio = '做青瓷'
  follow({ bio: '做陶瓷', knowledge: '新的' })
  expect(values).toEqual({ bio: '做青瓷', knowledge: '新的' })
  expect(isChanged()).toBe(true)
  keep()
  follow({ bio: '做白瓷' })
  expect(values).toEqual({ bio: '做白瓷', knowledge: '新的' })
})

test('a choice is kept where there was none before, though another phone has made one since', () => {
  const values: { job?: string } = { job: undefined }
  const { follow, isChanged } = changesIn(values)
  values.job = '茶艺师'
  expect(isChanged()).toBe(false)
  follow({ job: '品鉴师' })
  expect(values.job).toBe('茶艺师')
})

test('what was sent without an answer can be taken back', () => {
  const values = { isVisible: true, photos: ['店'] }
  const { follow, sent } = changesIn(values, ['photos'])
  Object.assign(values, { isVisible: false, photos: ['店', '窑'] })
  sent()
  Object.assign(values, { isVisible: true, photos: ['店'] })
  follow({ isVisible: false, photos: ['店', '窑'] })
  expect(values).toEqual({ isVisible: true, photos: ['店'] })
})

test.each([
  ['added on both phones', ['店', '窑'], ['店', '展'], ['店', '窑', '展']],
  ['removed there, added here', ['店', '窑'], [], ['窑']],
  ['removed here, added there', [], ['店', '展'], ['展']],
  ['the same on both phones', ['店', '窑'], ['店', '窑'], ['店', '窑']],
])('each entry of a list is a change of its own: %s', (_, own, now, joined) => {
  const values = { photos: ['店'] }
  const { follow } = changesIn(values, ['photos'])
  values.photos = own
  follow({ photos: now })
  expect(values.photos).toEqual(joined)
})
