import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { resolveAssetUrl } from './assets'

test('every file that the code names under /static ships with the app', () => {
  const named = ['src', 'sandbox'].flatMap(folder =>
    readdirSync(folder, { recursive: true, encoding: 'utf8' })
      .filter(file => /\.(ts|vue)$/.test(file) && !file.endsWith('.test.ts'))
      .flatMap(file => readFileSync(join(folder, file), 'utf8').match(/(?<=['"`])\/static\/[\w./-]+\.\w+(?=['"`])/g) ?? []),
  )
  expect(named).toContain('/static/loading.mp4')
  expect(named.filter(path => !existsSync(`public${path}`))).toEqual([])
})

test.each([
  ['', ''],
  ['2027-01/a b.pdf', '/sandbox/client/storage/fetch/2027-01/a b.pdf'],
  ['/client/storage/fetch/a.pdf', '/sandbox/client/storage/fetch/a.pdf'],
  ['/sandbox/client/storage/fetch/a.pdf', '/sandbox/client/storage/fetch/a.pdf'],
  [' HTTPS://x.cn/a.pdf ', 'HTTPS://x.cn/a.pdf'],
  ['file:///files/a.pdf', 'file:///files/a.pdf'],
  ['javascript:alert(1)', '/sandbox/client/storage/fetch/javascript:alert(1)'],
])('%j is loaded from %j', (value, address) => {
  expect(resolveAssetUrl(value)).toBe(address)
})
