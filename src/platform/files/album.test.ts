import { afterEach, expect, test, vi } from 'vitest'
import { keepFile, saveToAlbum } from '.'

afterEach(() => void vi.unstubAllGlobals())

test.each([
  [{ errMsg: 'saveImageToPhotosAlbum:fail Auth Deny' }, 'refused'],
  [new Error('没有相册权限'), 'refused'],
  [new Error('user cancelled'), 'cancelled'],
  [{ errMsg: 'file not found' }, 'rejected'],
  [undefined, 'rejected'],
])('the phone that answers %j has %s', async (answer, outcome) => {
  vi.stubGlobal('phoneShell', { saveToAlbum: () => Promise.reject(answer) })
  const { path } = keepFile(new Blob(['x']), 'a.png')
  expect(await saveToAlbum(path, 'image').catch(() => 'rejected')).toBe(outcome)
})

test('a picture that the phone took is saved, one that is gone fails', async () => {
  const save = vi.fn(async () => undefined)
  vi.stubGlobal('phoneShell', { saveToAlbum: save })
  const content = new Blob(['x'])
  expect(await saveToAlbum(keepFile(content, 'a.mp4').path, 'video')).toBe('saved')
  expect(save).toHaveBeenCalledExactlyOnceWith(content, 'video')
  await expect(saveToAlbum('file:///files/gone.png', 'image')).rejects.toThrow()
})
