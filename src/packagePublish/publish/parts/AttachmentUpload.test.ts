import { createApp, h, nextTick, ref } from 'vue'
import { afterEach, expect, test, vi } from 'vitest'
import { uploadStorageFile, type StoredFileInfo } from '@/api/storage'
import { readAttachment } from '@/features/items/attachment'
import { translateText } from '@/i18n'
import { showToast } from '@/platform/feedback'
import { pickFiles } from '@/platform/files'
import AttachmentUpload from './AttachmentUpload.vue'
import { attachment } from './fields'

vi.mock('@/platform/feedback', async original => ({ ...(await original<object>()), showToast: vi.fn() }))
vi.mock('@/platform/files', async original => ({ ...(await original<object>()), pickFiles: vi.fn() }))
vi.mock('@/api/storage', async original => ({ ...(await original<object>()), uploadStorageFile: vi.fn() }))

let close = () => {}
afterEach(() => {
  close()
  vi.clearAllMocks()
})

function open(stored = '') {
  const value = ref(stored)
  const app = createApp(() =>
    h(AttachmentUpload, { modelValue: value.value, 'onUpdate:modelValue': (next?: string) => (value.value = next ?? '') }),
  )
  app.config.globalProperties.$t = translateText
  const host = document.createElement('div')
  app.mount(host)
  close = () => app.unmount()
  const settle = () => new Promise(resolve => setTimeout(resolve))
  return {
    value,
    host,
    async press(text: string) {
      ;[...host.querySelectorAll<HTMLElement>('button, van-button')].find(button => button.textContent!.includes(text))!.click()
      await settle()
    },
    async choose(name: string, size: number) {
      vi.mocked(pickFiles).mockResolvedValueOnce([{ path: 'file:///a', name, size, type: '' }])
      await this.press('点击上传文件')
    },
  }
}

test.each([
  ['report.PDF', 300, undefined],
  ['notes.md', 10, '仅支持PPT、Word、Excel、PDF等文档格式'],
])('%s of %i bytes: %s', async (name, size, refusal) => {
  vi.mocked(uploadStorageFile).mockResolvedValue({ url: '/stored/1', name: '', key: '', size, fileType: '' })
  const field = open()
  await field.choose(name, size)
  expect(vi.mocked(showToast).mock.lastCall?.[0]).toBe(refusal)
  expect(readAttachment(field.value.value)).toEqual(
    refusal ? undefined : { url: '/stored/1', name, size, date: expect.any(String) },
  )
})

test('a document that did not arrive stays, holds the form back, and is sent again at a press', async () => {
  vi.mocked(uploadStorageFile).mockRejectedValueOnce(new Error())
  const field = open()
  await field.choose('a.pdf', 300)
  expect(field.host.textContent).toContain('上传失败')
  expect(attachment().check!(field.value.value)).toBe('附件没有上传成功，请重试或删除')
  vi.mocked(uploadStorageFile).mockResolvedValue({ url: '/stored/1', name: '', key: '', size: 300, fileType: '' })
  await field.press('重试')
  expect(readAttachment(field.value.value)).toMatchObject({ url: '/stored/1', name: 'a.pdf' })
  expect(attachment().check!(field.value.value)).toBeUndefined()
})

test('an upload that was cancelled changes nothing when it ends', async () => {
  const ends: ((stored: StoredFileInfo) => void)[] = []
  vi.mocked(uploadStorageFile).mockImplementation(() => new Promise(resolve => ends.push(resolve)))
  const field = open()
  await field.choose('a.pdf', 300)
  await field.press('取消')
  await field.choose('b.pdf', 300)
  for (const [i, end] of ends.entries()) end({ url: `/stored/${i}`, name: '', key: '', size: 300, fileType: '' })
  await nextTick()
  await nextTick()
  expect(readAttachment(field.value.value)).toMatchObject({ url: '/stored/1', name: 'b.pdf' })
  await field.press('删除')
  expect(field.value.value).toBe('')
})

test.each([
  ['https://a.cn/files/%E6%89%8B%E5%86%8C.pdf', { url: 'https://a.cn/files/%E6%89%8B%E5%86%8C.pdf', name: '手册.pdf' }],
  ['{"url":"/a","name":"b.pdf","size":0}', { url: '/a', name: 'b.pdf', size: 0 }],
  ['{"name":"b.pdf"}', undefined],
  ['{broken', undefined],
  ['', undefined],
])('the attachment %s reads as %j', (text, attachment) => expect(readAttachment(text)).toEqual(attachment))
