import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'

test('every file that the code names under /static ships with the app', () => {
  const named = ['src', 'sandbox'].flatMap(folder =>
    readdirSync(folder, { recursive: true, encoding: 'utf8' })
      .filter(file => /\.(ts|vue)$/.test(file) && !file.endsWith('.test.ts'))
      .flatMap(file => readFileSync(join(folder, file), 'utf8').match(/(?<=['"`])\/static\/[\w./-]+\.\w+(?=['"`])/g) ?? []),
  )
  expect(named).toContain('/static/loading.mp4')
  expect(named.filter(path => !existsSync(`public${path}`))).toEqual([])
})
