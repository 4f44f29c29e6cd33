import { beforeEach, expect, test, vi } from 'vitest'
import { currentIdentity } from '@/core/identity'
import { httpGet, httpPost } from '@/core/request'
import { shownQuestion } from '@/platform/feedback'
import { storage } from '@/platform/storage'
import { forOneIdentity, keepIdentity } from './ownIdentity'
import { actAs, actAsPerson, identities, syncCurrentIdentity } from './switchIdentity'

vi.mock('@/core/request', () => ({ httpGet: vi.fn(), httpPost: vi.fn() }))

/** A person and a company may share an id. */
const PERSON = { identityType: 'PERSON', identityId: 7, mainTitle: '林知夏' }
const NORTH = { identityType: 'COMPANY', identityId: 7, mainTitle: '北程科技' }
const SOUTH = { identityType: 'COMPANY', identityId: 8, mainTitle: '南岭材料' }

/** What the server has in use; another phone may change it at any time. */
let inUse = NORTH
const list = () => ({
  code: 200,
  data: [PERSON, NORTH, SOUTH].map(entry => ({ ...entry, currentSelected: entry === inUse ? 0 : 1 })),
})
const entryOf = (wanted: typeof PERSON) => identities.list.find(({ mainTitle }) => mainTitle === wanted.mainTitle)!

beforeEach(async () => {
  storage.remove('currentIdentity')
  inUse = NORTH
  vi.mocked(httpGet).mockImplementation(async () => list())
  vi.mocked(httpPost).mockImplementation(async (_, sent) => {
    const { identityType, identityId } = sent as { identityType: string; identityId: number }
    inUse = [PERSON, NORTH, SOUTH].find(entry => entry.identityType === identityType && entry.identityId === identityId)!
    return { code: 200 }
  })
  await syncCurrentIdentity()
})

test.each([
  ['the same company', NORTH, undefined, true],
  ['another company, and the user switches back', SOUTH, true, true],
  ['a person with the same id, and the user switches back', PERSON, true, true],
  ['another company, and the user does not', SOUTH, false, false],
])('what was loaded for a company is loaded again for it alone: in use is %s', async (_, later, answer, isLoaded) => {
  const loadedFor: unknown[] = []
  const load = forOneIdentity(async () => loadedFor.push(inUse))
  await load()
  inUse = later
  const loading = load()
  if (answer !== undefined) {
    await vi.waitFor(() => expect(shownQuestion.isOpen).toBe(true))
    expect(shownQuestion.options.text).toBe(`您正在为“北程科技”操作，而当前身份是“${later.mainTitle}”。`)
    shownQuestion.answer(answer)
  }
  await loading.catch(() => undefined)
  expect(loadedFor).toEqual(isLoaded ? [NORTH, NORTH] : [NORTH])
  expect(currentIdentity().identityId).toBe(String(inUse.identityId))
})

test('the server acts for the person before a company is founded or joined', async () => {
  await actAsPerson(new AbortController().signal)
  expect(inUse).toBe(PERSON)
})

test('nothing is sent for whoever no longer waits', async () => {
  await expect(keepIdentity(NORTH, AbortSignal.abort())).rejects.toThrow()
})

test('the newest choice counts, though the answer to an older one comes late', async () => {
  const answerNow = vi.mocked(httpPost).getMockImplementation()!
  let arrive = () => {}
  vi.mocked(httpPost).mockImplementationOnce(async (...sent) => {
    await new Promise<void>(resolve => (arrive = resolve))
    return answerNow(...sent)
  })
  const older = actAs(entryOf(PERSON))
  await actAs(entryOf(SOUTH))
  arrive()
  await older
  expect(inUse).toBe(SOUTH)
  expect(currentIdentity()).toMatchObject({ identityType: 'COMPANY', identityId: '8' })
})

test('a list that was asked for before a choice does not undo it', async () => {
  let arrive = () => {}
  const older = list()
  vi.mocked(httpGet).mockImplementationOnce(() => new Promise(resolve => (arrive = () => resolve(older))))
  const syncing = syncCurrentIdentity()
  await actAs(entryOf(SOUTH))
  arrive()
  await syncing
  expect(identities.inUse?.mainTitle).toBe('南岭材料')
  expect(currentIdentity().identityId).toBe('8')
})
