import { createApp, h, nextTick, ref } from 'vue'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { translateText } from '@/i18n'
import { relaunch, setPageRoutes } from '@/platform/pages'
import FileUpload from './FileUpload.vue'

interface Upload {
  finish: (address?: string) => Promise<void>
  fail: () => Promise<void>
  signal: AbortSignal
}

const phone = vi.hoisted(() => ({ chosen: [] as string[], uploads: {} as Record<string, Upload> }))

vi.mock('@/platform/files', async original => ({
  ...(await original<object>()),
  pickFiles: async ({ max = 1 }) =>
    phone.chosen.slice(0, max).map(name => ({ path: `file:///files/${name}`, name, size: 1, type: '' })),
}))
vi.mock('@/api/storage', async original => ({
  ...(await original<object>()),
  uploadStorageFile: ({ name: fileName }: { name: string }, { signal }: { signal: AbortSignal }) =>
    new Promise((resolve, reject) => {
      const settled = () => new Promise<void>(done => setTimeout(done))
      phone.uploads[fileName] = {
        signal,
        finish: (url = `/stored/${fileName}`) => (resolve({ url, name: fileName }), settled()),
        fail: () => (reject(new Error()), settled()),
      }
    }),
}))

setPageRoutes([{ path: 'form' }])

const addresses = ref<string[]>([])
const host = document.createElement('div')

beforeEach(() => {
  relaunch('form')
  phone.uploads = {}
})

function show(saved: string[] = []) {
  addresses.value = saved
  const app = createApp(() =>
    h(FileUpload, {
      modelValue: addresses.value,
      'onUpdate:modelValue': (value: string[]) => (addresses.value = value),
      fileType: 'all',
      hideImageInAll: true,
      maxFiles: 3,
    }),
  )
  app.config.globalProperties.$t = translateText
  app.mount(host)
  onTestFinished(() => app.unmount())
}

async function press(name: string) {
  const buttons = [...host.querySelectorAll('button')]
  buttons.find(button => (button.getAttribute('aria-label') ?? button.textContent).includes(name))!.click()
  await new Promise(resolve => setTimeout(resolve))
}

async function choose(...names: string[]) {
  phone.chosen = names
  await press('点击上传')
}

test('the form gets the files that had room, in the order in which they stand', async () => {
  show()
  await choose('a.pdf', 'b.png', 'c.docx', 'd.txt')
  expect(Object.keys(phone.uploads)).toEqual(['a.pdf', 'b.png', 'c.docx'])
  expect(host.textContent).not.toContain('点击上传')
  await phone.uploads['b.png']!.finish()
  await phone.uploads['a.pdf']!.finish()
  expect(addresses.value).toEqual(['/stored/a.pdf', '/stored/b.png'])
  await press('移除 a.pdf')
  expect(addresses.value).toEqual(['/stored/b.png'])
})

test('a file that is taken out while it uploads never reaches the form', async () => {
  show()
  await choose('a.pdf')
  await press('移除 a.pdf')
  expect(phone.uploads['a.pdf']!.signal.aborted).toBe(true)
  await phone.uploads['a.pdf']!.finish()
  expect(addresses.value).toEqual([])
})

test('a file that is on its way stays when the form is filled anew', async () => {
  show()
  await choose('a.pdf')
  addresses.value = ['/stored/saved.pdf']
  await nextTick()
  await phone.uploads['a.pdf']!.finish()
  expect(addresses.value).toEqual(['/stored/saved.pdf', '/stored/a.pdf'])
})

test('a file that failed leaves the list and can be sent again', async () => {
  show()
  await choose('a.pdf', 'b.pdf')
  await phone.uploads['a.pdf']!.finish()
  await phone.uploads['b.pdf']!.fail()
  expect(host.textContent).toContain('成功1个，失败1个')
  expect(host.textContent).not.toContain('b.pdf')
  await press('重试')
  await phone.uploads['b.pdf']!.finish()
  expect(addresses.value).toEqual(['/stored/a.pdf', '/stored/b.pdf'])
})

test('a stored file goes by its name, and of two equal ones only one is removed', async () => {
  const address = `/stored/${encodeURIComponent('合同.pdf')}`
  show([address, address])
  await press('移除 合同.pdf')
  expect(addresses.value).toEqual([address])
})
