import { expect, test, vi } from 'vitest'
import { largeStorage } from '../largeStorage'
import { storage } from '../storage'
import { keepFile, readLocalFile, removeLocalFiles } from './local'

test('files go, but for those that something remembered still names', async () => {
  const [sent, waiting] = ['a.png', 'b.png'].map(name => keepFile(new Blob([name]), name))
  storage.set('letters', { 7: [{ file: waiting }] })
  await removeLocalFiles(60_000)
  expect(await readLocalFile(sent!.path)).toBeDefined()
  await removeLocalFiles()
  expect(await readLocalFile(sent!.path)).toBeUndefined()
  expect(await (await readLocalFile(waiting!.path))?.text()).toBe('b.png')
})

test('a file is read from the disk where that keeps only its bytes', async () => {
  const stored = new Map<string, unknown>()
  vi.spyOn(largeStorage, 'get').mockImplementation(async key => stored.get(key) as never)
  vi.spyOn(largeStorage, 'set').mockImplementation(async (key, value) => !(value instanceof Blob) && !!stored.set(key, value))
  const picked = new Blob(['b.png'], { type: 'image/png' })
  const { path } = keepFile(picked, 'b.png')
  await vi.waitFor(async () => expect(await readLocalFile(path)).not.toBe(picked))
  const content = await readLocalFile(path)
  expect([content?.type, await content?.text()]).toEqual(['image/png', 'b.png'])
})
