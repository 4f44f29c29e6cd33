import { expect, test } from 'vitest'
import { clearSessionState, saveLoginTokens } from '@/core/sessionLife'
import { ownUnsent } from '@/features/chats/unsent'
import { addToDraft } from './keptDraft'

const signIn = (clientAccountId: string) => saveLoginTokens({ satoken: clientAccountId, clientAccountId })
const written = () => Object.values(ownUnsent<Record<string, { text: string }>>('questions', {}).value).map(({ text }) => text)

test.each([
  ['their writer', '1', ['底价八十万']],
  ['nobody else', '2', []],
])('words that were written after the session had run out wait for %s', (_, next, expected) => {
  localStorage.clear()
  signIn('1')
  clearSessionState()
  addToDraft('home', { text: '底价八十万' })
  signIn(next)
  expect(written()).toEqual(expected)
})
