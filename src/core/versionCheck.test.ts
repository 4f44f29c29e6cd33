import { beforeEach, expect, test, vi } from 'vitest'
import { openInSystem } from '@/platform/device'
import { confirm } from '@/platform/feedback'
import { httpGet } from './request'

vi.mock('./request', () => ({ httpGet: vi.fn() }))
vi.mock('@/platform/feedback', async original => ({ ...(await original<object>()), confirm: vi.fn(async () => true) }))
vi.mock('@/platform/device', async original => ({ ...(await original<object>()), openInSystem: vi.fn() }))

let check: typeof import('./versionCheck')
beforeEach(async () => {
  vi.resetModules()
  vi.clearAllMocks()
  check = await import('./versionCheck')
})

test.each([
  ['2.2.1', 221],
  ['2.10.0', 300],
  ['3', 300],
  ['x', 10],
])('version %s is %i to the server', (name, number) => expect(check.versionNumber(name)).toBe(number))

const url = 'https://example.com/app'

test.each([
  ['an optional update, once per run', { code: 200, isupdate: '1', url }, 1],
  ['a needed update, every time', { code: 200, isupdate: 2, url }, 2],
  ['an answer that counts by `success`', { success: true, isupdate: '2', url }, 2],
  ['a code that is text', { code: '200', isupdate: '2', url }, 0],
  ['no address', { code: 200, isupdate: '2' }, 0],
  ['no update', { code: 200, isupdate: '0', url }, 0],
])('%s', async (_, answer, dialogs) => {
  vi.mocked(httpGet).mockResolvedValue(answer)
  await check.checkAppUpdate()
  await check.checkAppUpdate()
  expect(confirm).toHaveBeenCalledTimes(dialogs)
  expect(openInSystem).toHaveBeenCalledTimes(dialogs)
})

test('as long as one dialog is open no other comes', async () => {
  vi.mocked(httpGet).mockResolvedValue({ code: 200, isupdate: '2', url })
  vi.mocked(confirm).mockReturnValue(new Promise(() => undefined))
  const checks = [check.checkAppUpdate(), check.checkAppUpdate()]
  await Promise.race([...checks, new Promise(resolve => setTimeout(resolve))])
  void check.checkAppUpdate()
  await new Promise(resolve => setTimeout(resolve))
  expect(confirm).toHaveBeenCalledOnce()
})
