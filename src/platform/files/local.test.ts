import { expect, test } from 'vitest'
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
