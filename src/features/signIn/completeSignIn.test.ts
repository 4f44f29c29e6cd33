import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { pushInviteSuccess } from '@/api/account'
import { getMineIdentityItems } from '@/api/identity'
import { relaunch } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { completeSignIn, type SignInOptions } from './completeSignIn'
import { forgetAccount } from './forgetAccount'
import { openEntryPageAfterLogin } from './openEntryPage'

vi.mock('@/api/account', () => ({ pushInviteSuccess: vi.fn() }))
vi.mock('@/api/identity', async original => ({ ...(await original<object>()), getMineIdentityItems: vi.fn() }))
vi.mock('./openEntryPage', () => ({ openEntryPageAfterLogin: vi.fn() }))
vi.mock('@/platform/pages', async original => ({ ...(await original<object>()), relaunch: vi.fn() }))

const identities = [{ identityId: 1 }, { identityId: 2 }]
const registration = { phone: '13900000001', invitationCode: 'VQ1' }

beforeEach(() => {
  vi.useFakeTimers()
  vi.clearAllMocks()
  localStorage.clear()
  vi.mocked(getMineIdentityItems).mockResolvedValue([])
})
afterEach(() => vi.useRealTimers())

/** Where a sign-in ends, whether or not the server answers what the app could do without. */
async function landing(answer: object, options: SignInOptions): Promise<string> {
  const chooseIdentity = vi.fn()
  const done = completeSignIn({ satoken: 'new', clientAccountId: 7, ...answer }, { chooseIdentity, ...options })
  await vi.runAllTimersAsync()
  await done
  if (chooseIdentity.mock.calls.length) return 'chooser'
  return vi.mocked(openEntryPageAfterLogin).mock.calls.length ? 'entry' : String(vi.mocked(relaunch).mock.calls[0])
}

const WIZARD = '/packageAuth/guideProfile/guideProfile'
test.each<[string, object, SignInOptions, string]>([
  ['a new account', { data: { isFirstLogin: true }, identityList: identities }, {}, WIZARD],
  ['several identities', { data: { identityList: identities } }, {}, 'chooser'],
  ['one identity', { identityList: identities.slice(1) }, {}, 'entry'],
  ['a registration', {}, { registration }, 'entry'],
])('%s lands', async (_, answer, options, end) => expect(await landing(answer, options)).toBe(end))

test('requests that stall or fail do not keep the user waiting', async () => {
  vi.mocked(pushInviteSuccess).mockReturnValue(new Promise(() => undefined))
  vi.mocked(getMineIdentityItems).mockReturnValue(new Promise(() => undefined))
  expect(await landing({}, { registration, inviterId: '5' })).toBe('entry')
  vi.mocked(openEntryPageAfterLogin).mockClear()
  vi.mocked(getMineIdentityItems).mockRejectedValue({ code: 500 })
  expect(await landing({}, { registration })).toMatch(/addIdentity/)
})

test('a registration leaves nothing of an older session', async () => {
  for (const key of ['refreshToken', 'zhaopintoken', 'im', 'currentIdentity']) storage.set(key, 'old')
  storage.set('clientInfo', { clientAccountId: 8 })
  await landing({ data: { level: 1 } }, { registration })
  expect(storage.get('userInfo')).toMatchObject({
    username: '13900000001',
    phone: '13900000001',
    invitationCode: 'VQ1',
    level: 1,
  })
  expect(JSON.stringify({ ...localStorage })).not.toContain('old')
  expect(['authToken', 'satoken', 'token', 'TOKEN'].map(key => storage.get(key))).toEqual(Array(4).fill('new'))
})

test('a bare "ok" opens no session', async () => {
  expect(await completeSignIn({ code: 200, id: 5 })).toBe(false)
  expect({ ...localStorage }).toEqual({})
})

test('a deleted account leaves nothing but its payments, and takes nothing of others', () => {
  const kept = (ids: string[]) => ({
    ...Object.fromEntries(ids.map(id => [`kept:newForms:${id}`, { post: {} }])),
    'kept:unsavedPhotoSets': Object.fromEntries(ids.map(id => [`${id}/7`, { urls: [] }])),
    'kept:unsentMessages': ids.map(accountId => ({ accountId })),
  })
  const paid = { 'kept:paymentClaims': [{ accountId: '1' }] }
  for (const [key, value] of Object.entries({ ...kept(['1', '12']), ...paid })) storage.set(key, value)
  forgetAccount(['1', ''])
  expect(Object.fromEntries(storage.keys().map(key => [key, storage.get(key)]))).toEqual({ ...kept(['12']), ...paid })
})
