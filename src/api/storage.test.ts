import { expect, test, vi } from 'vitest'
import { keepFile } from '@/platform/files'
import { uploadStorageFile } from './storage'

const server = vi.hoisted(() => ({ answer: {} as unknown }))

vi.mock('@/platform/http', async original => ({
  ...(await original<object>()),
  sendHttp: async () => ({ statusCode: 200, data: server.answer }),
}))

test.each([
  { code: 200, data: { url: '/a.pdf', name: 'a.pdf', key: 'k' } },
  { code: '0', data: { url: '/a.pdf' } },
  { code: 200, data: '/a.pdf' },
  { url: '/a.pdf' },
])('a file is stored when the answer %j names its address', async answer => {
  server.answer = answer
  expect(await uploadStorageFile(keepFile(new Blob(['%PDF-']), '合同.pdf'))).toMatchObject({ url: '/a.pdf', size: 5 })
})

test('a file keeps the name that the user knows', async () => {
  server.answer = { url: '/a.jpg' }
  const append = vi.spyOn(FormData.prototype, 'append')
  await uploadStorageFile(keepFile(new Blob(['x']), '自拍.jpg'))
  expect(append).toHaveBeenCalledWith('file', expect.any(Blob), '自拍.jpg')
})

test('an address can stand in a list that is joined by commas', async () => {
  server.answer = { url: '/正面,带标.png' }
  const stored = await uploadStorageFile(keepFile(new Blob(['x']), '正面,带标.png'))
  expect(stored).toMatchObject({ url: '/正面%2C带标.png', name: '正面,带标.png' })
})

test.each([{ code: 200, data: {} }, { code: 500, msg: '空间已满' }, 'stored'])(
  'the answer %j counts as a failed upload',
  async answer => {
    server.answer = answer
    await expect(uploadStorageFile(keepFile(new Blob(['x']), 'x'))).rejects.toBeDefined()
  },
)
