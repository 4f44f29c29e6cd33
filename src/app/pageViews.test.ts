import { expect, test } from 'vitest'
import { PAGE_ROUTES } from '@/core/routes'

test('every address has its page', () => {
  const views = Object.keys(import.meta.glob(['../pages/**/*.vue', '../package*/**/*.vue', '!../**/parts/**']))
  const routes = PAGE_ROUTES.map(({ path }) => `../${path}.vue`)
  expect(routes.filter(path => !views.includes(path))).toEqual([])
})
