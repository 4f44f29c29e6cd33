import { effectScope } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { httpGet, httpPut } from '@/core/request'
import { clearSessionState, saveLoginTokens } from '@/core/sessionLife'
import { storage } from '@/platform/storage'
import { useSecretarySettings } from './useSecretarySettings'

vi.mock('@/core/request', () => ({ httpGet: vi.fn(), httpPut: vi.fn(), httpPost: vi.fn() }))

const STORED = { userName: '林总', userInterests: '铝材', doPersonalization: false, reachoutFrequency: 2 }
const sent = () => vi.mocked(httpPut).mock.calls.map(([, body]) => body as typeof STORED)
const settled = () => new Promise(resolve => setTimeout(resolve))

let scope = effectScope()
async function open() {
  scope.stop()
  scope = effectScope()
  const settings = scope.run(useSecretarySettings)!
  await settled()
  return settings
}

beforeEach(() => {
  vi.clearAllMocks()
  storage.set('clientInfo', { clientAccountId: 7 })
  storage.remove('secretarySettings')
  let data = STORED
  vi.mocked(httpGet).mockImplementation(async () => ({ code: 200, data }))
  vi.mocked(httpPut).mockImplementation(async (_, settings) => {
    data = settings as typeof STORED
    return { code: 200 }
  })
})
afterEach(() => scope.stop())

test('what changes while a change is being saved is saved next, and nothing twice', async () => {
  const { form, save } = await open()
  expect(form).toEqual({ appellation: '林总', interest: '铝材', preferenceListen: false, proactiveFrequency: 2 })
  form.appellation = ' 知夏 '
  void save.run()
  form.proactiveFrequency = 3
  void save.run()
  await settled()
  await save.run()
  expect(sent()).toEqual([
    { userId: '7', ...STORED, userName: '知夏' },
    { userId: '7', ...STORED, userName: '知夏', reachoutFrequency: 3 },
  ])
})

test('a change that the server did not take is told, kept, and sent when the form opens again', async () => {
  vi.mocked(httpPut).mockRejectedValueOnce({ code: 500 })
  const first = await open()
  first.form.interest = '冷链'
  await first.save.run()
  expect(first.isUnsent.value).toBe(true)

  const second = await open()
  expect(second.form.interest).toBe('冷链')
  expect(sent().at(-1)).toMatchObject({ userInterests: '冷链' })
  expect(second.isUnsent.value).toBe(false)
  vi.mocked(httpPut).mockClear()
  await open()
  expect(sent()).toEqual([])
})

test('what is changed now stands, whatever another phone has made of it before', async () => {
  const { form, save } = await open()
  vi.mocked(httpGet).mockResolvedValue({ code: 200, data: { ...STORED, userName: '林董', reachoutFrequency: 3 } })
  form.appellation = '李工'
  await save.run()
  expect(sent()).toEqual([{ userId: '7', ...STORED, userName: '李工', reachoutFrequency: 3 }])
})

test('a change that waited leaves alone what was changed elsewhere meanwhile', async () => {
  vi.mocked(httpPut).mockRejectedValueOnce(new TypeError('offline'))
  const first = await open()
  Object.assign(first.form, { interest: '冷链', proactiveFrequency: 0 })
  await first.save.run()

  vi.mocked(httpGet).mockResolvedValue({ code: 200, data: { ...STORED, userName: '林董', reachoutFrequency: 3 } })
  const { form, isUnsent } = await open()
  expect(sent().at(-1)).toMatchObject({ userName: '林董', userInterests: '冷链', reachoutFrequency: 3 })
  expect([form.appellation, form.proactiveFrequency, isUnsent.value]).toEqual(['林董', 3, false])
})

test('what was sent without an answer is no change from elsewhere', async () => {
  const { form, save } = await open()
  vi.mocked(httpPut).mockImplementationOnce(async (_, settings) => {
    vi.mocked(httpGet).mockResolvedValue({ code: 200, data: settings })
    throw new TypeError('offline')
  })
  form.appellation = '知夏'
  await save.run()
  form.appellation = '夏总'
  await save.run()
  expect([form.appellation, sent().at(-1)]).toMatchObject(['夏总', { userName: '夏总' }])
})

test('what one user has typed never becomes the setting of the next', async () => {
  const { form, save } = await open()
  form.appellation = '知夏'
  const saving = save.run()
  storage.set('clientInfo', { clientAccountId: 8 })
  storage.remove('secretarySettings')
  await saving
  expect([sent(), storage.get('secretarySettings')]).toEqual([[], undefined])
  // The page is closed only once somebody else has signed in.
  scope.stop()
  await settled()
  expect([sent(), storage.get('secretarySettings')]).toEqual([[], undefined])
})

test('what was typed as the session ran out is told to be unsaved, and goes out once its user is back', async () => {
  const { form, save, isUnsent } = await open()
  clearSessionState()
  form.interest = '冷链'
  await save.run()
  expect([isUnsent.value, sent()]).toEqual([true, []])
  saveLoginTokens({ satoken: 'a', clientAccountId: 7 })
  await settled()
  expect([isUnsent.value, sent()]).toMatchObject([false, [{ userInterests: '冷链' }]])
})

test('settings that the phone still knew as the session ran out can be changed once their user is back', async () => {
  await open()
  vi.mocked(httpGet).mockImplementationOnce(async () => {
    clearSessionState()
    throw new TypeError('session expired')
  })
  const { form, save, isUnsent } = await open()
  saveLoginTokens({ satoken: 'a', clientAccountId: 7 })
  form.interest = '冷链'
  await save.run()
  expect([isUnsent.value, sent()]).toMatchObject([false, [{ userInterests: '冷链' }]])
})

test('whoever has set nothing yet begins with the defaults', async () => {
  vi.mocked(httpGet).mockResolvedValue({ code: 200, msg: '操作成功' })
  const { form, load } = await open()
  expect([load.failed, form]).toEqual([false, { appellation: '', interest: '', preferenceListen: true, proactiveFrequency: 1 }])
})

test('what stands in a field when the user leaves is saved; a form that never loaded saves nothing', async () => {
  const { form } = await open()
  form.appellation = '知夏'
  scope.stop()
  await settled()
  expect(sent()).toMatchObject([{ userName: '知夏' }])

  storage.remove('secretarySettings')
  vi.mocked(httpGet).mockRejectedValueOnce({ code: 500 })
  await open()
  scope.stop()
  await settled()
  expect(sent()).toHaveLength(1)
})

test('settings that nobody knows are not replaced by defaults', async () => {
  vi.mocked(httpGet).mockRejectedValue({ code: 500 })
  const { load } = await open()
  expect(load).toMatchObject({ failed: true, data: undefined })

  // The phone still knows those of another day.
  storage.set('secretarySettings', { appellation: '林总', preferenceListen: 1, proactiveFrequency: 7 })
  const { form } = await open()
  expect(form).toEqual({ appellation: '林总', interest: '', preferenceListen: true, proactiveFrequency: 3 })
})

test('signed out, they stay on the phone', async () => {
  storage.remove('clientInfo')
  const { form, save } = await open()
  form.appellation = '访客'
  await save.run()
  expect(httpPut).not.toHaveBeenCalled()
  expect((await open()).form.appellation).toBe('访客')
})
