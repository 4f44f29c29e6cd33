import { beforeEach, expect, test, vi } from 'vitest'
import { appState } from '@/platform/app'
import { storage } from '@/platform/storage'
import { session } from './session'
import {
  clearSessionState,
  followOtherWindows,
  forgetFormerUser,
  onOtherUser,
  onSessionEnd,
  onSessionStart,
  saveLoginTokens,
} from './sessionLife'

beforeEach(() => localStorage.clear())

test('an answer without a token changes nothing, whomever it names', () => {
  storage.set('clientInfo', { clientAccountId: 7 })
  const before = { ...localStorage }
  saveLoginTokens({ code: 200, id: 8 })
  expect({ ...localStorage }).toEqual(before)
})

test('a session that starts over another one ends that one as a sign-out would', () => {
  const ended = vi.fn()
  onSessionEnd(ended)
  saveLoginTokens({ satoken: 'a', refreshToken: 'r', clientAccountId: 7, im: { userID: 'seven' } })
  ended.mockClear()
  storage.set('secretarySettings', { unsent: true })
  storage.set('pushClientId', 'phone')
  // The same account renews its tokens.
  saveLoginTokens({ satoken: 'b' })
  saveLoginTokens({ satoken: 'c', clientAccountId: '7' })
  expect([session.token, session.refreshToken, session.accountId, ended.mock.calls]).toEqual(['c', 'r', '7', []])
  saveLoginTokens({ satoken: 'd', clientAccountId: 8 })
  expect([session.token, session.refreshToken, session.accountId]).toEqual(['d', '', '8'])
  expect(['im', 'secretarySettings', 'pushClientId'].map(key => storage.get(key))).toEqual([undefined, undefined, 'phone'])
  expect(ended).toHaveBeenCalledOnce()
})

test.each([
  [7, 'of the first'],
  [8, ''],
])('what was written after a session had expired is found by account %i as "%s"', (clientAccountId, found) => {
  let draft = ''
  onSessionEnd(() => (draft = ''))
  saveLoginTokens({ satoken: 'a', clientAccountId: 7 })
  clearSessionState()
  draft = 'of the first'
  storage.set('pendingMessageForLongConversation', draft)
  saveLoginTokens({ satoken: 'b', clientAccountId })
  expect([draft, storage.get('pendingMessageForLongConversation') ?? '']).toEqual([found, found])
})

test.each([
  ['has signed out', 7, true, true],
  ['is back after their session had expired', 7, false, false],
  ['has left the phone to somebody else', 8, false, true],
])('what waits in memory for a user who %s', (_, clientAccountId, signsOut, isGone) => {
  let waiting = 'the first'
  onOtherUser(() => (waiting = ''))
  saveLoginTokens({ satoken: 'a', clientAccountId: 7 })
  waiting = 'the first'
  clearSessionState()
  if (signsOut) forgetFormerUser()
  saveLoginTokens({ satoken: 'b', clientAccountId })
  expect(waiting).toBe(isGone ? '' : 'the first')
})

test('whoever hears of a session knows whose it is', () => {
  const accounts: string[] = []
  onSessionStart(() => accounts.push(session.accountId))
  saveLoginTokens({ satoken: 'a', clientAccountId: 7 })
  expect(accounts).toEqual(['7'])
})

test('a window that wakes up beside somebody else’s session forgets its user and gives way', async () => {
  saveLoginTokens({ satoken: 'a', clientAccountId: 7 })
  const [ended, giveWay] = [vi.fn(), vi.fn()]
  onSessionEnd(ended)
  followOtherWindows(giveWay)
  storage.set('clientInfo', { clientAccountId: 8 })
  appState.emit('show')
  await vi.waitFor(() => expect(giveWay).toHaveBeenCalledOnce())
  expect(ended).toHaveBeenCalledOnce()
})
