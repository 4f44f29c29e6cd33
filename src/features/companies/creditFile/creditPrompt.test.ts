/*
 * Runs the search for a credit prompt against a fake server, with only `httpGet` replaced, so
 * sessions, storage, routes and the search itself work together as they do in the app. The tests
 * change `world` or the stored values, start a search and then look at the shared reactive
 * `creditPrompt`. Because that object and the session outlive a test, the setup before each test
 * ends the session, which also closes a prompt left open.
 */
import { createApp, nextTick } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import { completeNewUserGuide, startNewUserGuide } from '@/core/newUserGuide'
import { httpGet } from '@/core/request'
import { PAGE_ROUTES } from '@/core/routes'
import { clearSessionState } from '@/core/sessionLife'
import { translateText } from '@/i18n'
import { currentRoute, openPage, pressBack, relaunch, setPageRoutes } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { checkCreditVerifyPrompt, creditInfoFillUrl, creditPrompt } from './creditPrompt'
import CreditVerifyPromptHost from './CreditVerifyPromptHost.vue'
import { fetchOperatorEsIds } from './enterprises'
import { runPendingCreditVerifyPrompt } from './promptRequest'

vi.mock('@/core/request', () => ({ httpGet: vi.fn() }))
setPageRoutes(PAGE_ROUTES)

/** What the server says of each path, by the path's last part. */
let world: Record<string, unknown>
/**
 * Flags as texts, where the first test sends `true` and `1`, so both spellings are covered. This
 * pair leads to "verify", the other to "certPassed".
 */
const verify = { hasQualification: 'true', isFirstFillCreditInfo: '0' }

beforeEach(() => {
  clearSessionState()
  storage.set('authToken', 'token')
  relaunch('pages/home/home')
  world = {
    'operator-esids': [],
    'credit-info-fill-qualification': verify,
    summary: { identityType: 'COMPANY' },
    header: { role: ' admin ', enterpriseEsId: 70001, enterpriseName: '北程科技' },
  }
  vi.mocked(httpGet).mockReset()
  vi.mocked(httpGet).mockImplementation(async url => {
    // An empty list is truthy and counts as an answer, while a path that is missing or set to
    // undefined fails with code 500.
    const data = world[url.split('/').at(-1)!]
    if (!data) throw { code: 500 }
    return { code: 200, data }
  })
})

/**
 * The operator list has to be stored first, since the search reads it from storage and doesn't
 * fetch it.
 */
const openPrompt = async () => {
  await fetchOperatorEsIds()
  await checkCreditVerifyPrompt()
  return creditPrompt
}

test('a company just certified comes first, then those whose files the user keeps, then the one that they administer', async () => {
  // A bare id, a record with a padded name, and a record without an id, which is dropped: three
  // entries give two options.
  world['operator-esids'] = { esIds: ['71', { enterpriseEsId: 72, name: ' 恒锐铝业 ' }, { name: '没有编号' }] }
  storage.set('pendingCreditQualificationEsId', '70')
  storage.set('pendingCreditQualificationCompanyName', '华屹线材')
  world['credit-info-fill-qualification'] = { hasQualification: true, isFirstFillCreditInfo: 1 }
  expect(await openPrompt()).toMatchObject({ open: 'certPassed', enterprise: { esId: '70', companyName: '华屹线材' } })

  // An open prompt stops a new search at once, so it is closed by hand. The pending company was
  // removed from storage by the first search, so this one gets as far as the operators.
  creditPrompt.open = undefined
  await openPrompt()
  const options = [
    { esId: '71', companyName: '' },
    { esId: '72', companyName: '恒锐铝业' },
  ]
  // The search doesn't wait for the picker to open, hence the polling.
  await vi.waitFor(() => expect(creditPrompt).toMatchObject({ open: 'operator', options }))

  creditPrompt.open = undefined
  world['operator-esids'] = []
  world['credit-info-fill-qualification'] = verify
  expect(await openPrompt()).toMatchObject({ open: 'verify', enterprise: { esId: '70001', companyName: '北程科技' } })
})

test.each([
  ['a person', { summary: { identityType: 'PERSON' } }],
  ['a member of the company', { header: { role: 'MEMBER', enterpriseEsId: 70001 } }],
  ['a complete file', { 'credit-info-fill-qualification': { hasQualification: false, isFirstFillCreditInfo: 0 } }],
  ['a server that does not say what is missing', { 'credit-info-fill-qualification': { hasQualification: true } }],
  ['a server that fails', { 'credit-info-fill-qualification': undefined }],
])('nothing is asked for %s', async (_, answers) => {
  // A key set to undefined still overwrites the default, which is how the last row makes its
  // request fail.
  Object.assign(world, answers)
  expect((await openPrompt()).open).toBeUndefined()
})

test('a prompt stays away from the pages that refuse it, and from the next account', async () => {
  // Not awaited, so that the page changes while the search is under way. The page is checked again
  // just before opening.
  let search = checkCreditVerifyPrompt()
  relaunch('packageAuth/login/login')
  await search
  await checkCreditVerifyPrompt()
  expect(creditPrompt.open).toBeUndefined()

  relaunch('pages/home/home')
  search = checkCreditVerifyPrompt()
  // The search compares the token it started with to the current one, and drops its result when
  // they differ.
  storage.set('authToken', 'another token')
  await search
  expect(creditPrompt.open).toBeUndefined()

  await openPrompt()
  expect(creditPrompt.open).toBe('verify')
  clearSessionState()
  expect(creditPrompt.open).toBeUndefined()
})

test('a new user is shown around first, and asked afterwards', async () => {
  startNewUserGuide({ isFirstLogin: true })
  expect((await openPrompt()).open).toBeUndefined()
  completeNewUserGuide()
  vi.useFakeTimers()
  runPendingCreditVerifyPrompt()
  // Lets a second of fake time pass, so a delayed start needs no real wait.
  await vi.advanceTimersByTimeAsync(1000)
  vi.useRealTimers()
  await vi.waitFor(() => expect(creditPrompt.open).toBe('verify'))
})

test('a back press closes the prompt, not the page below it', async () => {
  openPage('packageSettings/pages/invite/invite')
  const app = createApp(CreditVerifyPromptHost)
  app.config.globalProperties.$t = translateText
  app.mount(document.createElement('div'))
  creditPrompt.open = 'verify'
  // Gives the mounted host a chance to react to the open prompt before back is pressed.
  await nextTick()
  pressBack()
  expect([currentRoute(), creditPrompt.open]).toEqual(['packageSettings/pages/invite/invite', undefined])
  app.unmount()
})

test('the way to the credit file names only what is known', () => {
  // The `$` proves that an empty name leaves no `companyName` in the query.
  expect(creditInfoFillUrl('7 0', '')).toMatch(/creditInfoFill\?esid=7%200$/)
  expect(creditInfoFillUrl('', '')).toMatch(/creditInfoFill$/)
})
