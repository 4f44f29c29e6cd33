import { expect, test, vi } from 'vitest'
import { isDigitalHuman, pageToShow, withSession } from './addresses'

const MEET = 'https://human.example/meet'
vi.mock('@/core/config', async original => ({
  ...(await original<object>()),
  digitalHumanPageUrl: 'https://human.example/meet',
}))
vi.mock('@/core/session', () => ({ session: { token: 'T', refreshToken: 'R' } }))

test.each([
  ['whose digital human', { id: '42' }, `${MEET}?id=42`, true],
  ['an address that names the account otherwise', { url: `${MEET}?clientAccountId=7&x=1#top` }, `${MEET}?id=7`, true],
  ['an article', { url: 'https://news.example/a?id=3&ref=app' }, 'https://news.example/a?id=3', false],
  ['a shared link', { share: 'true', h5Url: `${MEET}?id=9&authToken=theirs&refreshToken=theirs` }, `${MEET}?id=9`, true],
  ['what is no address', { url: 'javascript:alert(1)' }, MEET, true],
])('%s opens, and can be handed on without a session', (_, query, handedOn, knowsTheUser) => {
  const address = pageToShow(query)
  expect(address.href).toBe(handedOn)
  expect(isDigitalHuman(address)).toBe(knowsTheUser)
  const { searchParams } = withSession(address)
  expect([searchParams.get('authToken'), searchParams.get('refreshToken')]).toEqual(knowsTheUser ? ['T', 'R'] : [null, null])
})
