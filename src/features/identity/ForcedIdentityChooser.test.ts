import { createApp } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import { appEvents } from '@/core/events'
import { httpGet, httpPost } from '@/core/request'
import { clearSessionState } from '@/core/sessionLife'
import { translateText } from '@/i18n'
import { shownToast } from '@/platform/feedback'
import { storage } from '@/platform/storage'
import ForcedIdentityChooser from './ForcedIdentityChooser.vue'

// Comes on demand otherwise, at any time.
import './IdentitySelectModal.vue'

vi.mock('@/core/request', () => ({ httpGet: vi.fn(), httpPost: vi.fn() }))

const person = {
  identityId: 7,
  identityType: 'PERSON',
  identityName: '林知夏',
  mainTitle: '',
  avatar: '/a.png',
  currentSelected: 0,
}
const company = {
  identityId: 7,
  identityType: 'COMPANY',
  identityName: '北程科技',
  mainTitle: '',
  avatar: '',
  currentSelected: 1,
}

const app = createApp(ForcedIdentityChooser)
app.config.globalProperties.$t = translateText
app.mount(document.body.appendChild(document.createElement('div')))

const rows = () => [...document.querySelectorAll<HTMLElement>('.van-popup .van-cell')]
const isShown = () => document.querySelector<HTMLElement>('.van-popup')?.style.display !== 'none' && rows().length > 0
beforeEach(() => {
  vi.clearAllMocks()
  storage.set('avatar', '/older.png')
  storage.set('clientInfo', { clientAccountId: 7, identityList: [person, company] })
})

test('the server can ask for an identity over any page, and the choice is kept everywhere', async () => {
  vi.mocked(httpGet).mockResolvedValue({ code: 200, data: { identityList: [person, company] } })
  appEvents.emit('needSelectIdentity', {})
  appEvents.emit('needSelectIdentity', {})
  await vi.waitFor(() => expect(isShown()).toBe(true), 5000)
  expect(httpGet).toHaveBeenCalledTimes(1)

  vi.mocked(httpPost).mockRejectedValueOnce({ code: 500, msg: '该身份已停用' })
  rows()[1]!.click()
  rows()[0]!.click()
  await vi.waitFor(() => expect(shownToast.value?.text).toBe('该身份已停用'))
  expect(httpPost).toHaveBeenCalledTimes(1)
  expect(storage.get('currentIdentity')).toBeUndefined()
  expect(isShown()).toBe(true)

  vi.mocked(httpPost).mockResolvedValueOnce({ code: 200 })
  rows()[1]!.click()
  await vi.waitFor(() => expect(isShown()).toBe(false))
  expect(storage.get('currentIdentity')).toMatchObject({
    identityId: 7,
    identityType: 'COMPANY',
    nickName: '北程科技',
    avatar: '',
  })
  expect(storage.get('avatar')).toBe('/older.png')
  expect(storage.get('clientInfo')).toMatchObject({ identityList: [{ currentSelected: 1 }, { currentSelected: 0 }] })
})

test('the identities of an account never show after it signed out', async () => {
  vi.mocked(httpGet).mockImplementation(async () => {
    clearSessionState()
    return { code: 200, data: [person, company] }
  })
  storage.set('authToken', 'first')
  appEvents.emit('needSelectIdentity', {})
  await new Promise(resolve => setTimeout(resolve, 50))
  expect(isShown()).toBe(false)
})
