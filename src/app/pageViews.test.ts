/*
 * Holds the list of routes against the page files on disk and against the addresses written in the
 * code, so that neither can drift from the other unnoticed.
 */
import { expect, test } from 'vitest'
import { PAGE_ROUTES } from '@/core/routes'

const routes = PAGE_ROUTES.map(({ path }) => path)

test('every address has its page', () => {
  // Without `eager` the glob gives loaders, and only its keys are read: no page runs.
  const views = Object.keys(import.meta.glob(['../pages/**/*.vue', '../package*/**/*.vue', '!../**/parts/**']))
  expect(routes.filter(path => !views.includes(`../${path}.vue`))).toEqual([])
})

test('every page that the code names has its address', () => {
  const code = import.meta.glob<string>(['../**/*.{ts,vue}', '!../**/*.test.ts'], {
    query: '?raw',
    import: 'default',
    eager: true,
  })
  const named = Object.values(code).flatMap(text => text.match(/(?<=['"`]\/)(?:pages|package\w+)\/[\w/-]+/g) ?? [])
  // A pattern that matched nothing would let the check below pass.
  expect(named.length).toBeGreaterThan(100)
  // Some are only the beginning, which the code completes.
  expect(named.filter(path => !routes.some(route => route.startsWith(path)))).toEqual([])
})
