/*
 * Feeds notification clicks of many shapes through the resolver and checks the page address or the
 * person that comes out. No plug-in is needed, as these functions only turn data into data.
 */
import { expect, test } from 'vitest'
import { buildPushPageUrl, pushUserId, resolveAliyunPushPayload } from './payload'

const json = JSON.stringify
const page = { targetPage: 'packageChat/pages/chatDetail', userID: 42 }
const pageAddress = '/packageChat/pages/chatDetail?userID=42'

test.each([
  ['the click itself', page],
  ['its JSON text', json(page)],
  ['data', { data: page }],
  ['extra', { extra: page }],
  ['extraMap as text', { extraMap: json(page) }],
  ['userInfo inside data', { data: { userInfo: json(page) } }],
  ['value', { extra: { value: json(page) } }],
  ['payload', { extraMap: json({ payload: page }) }],
])('finds the page in %s', (_, click) => {
  expect(buildPushPageUrl(resolveAliyunPushPayload(click)!)).toBe(pageAddress)
})

// A bare '42' parses as a number, which is no record, and names nobody; the same text under
// `value` is taken as an id.
test.each([
  [{ extra: 'zhoumingyuan' }, 'zhoumingyuan'],
  [{ extra: { value: '42' } }, '42'],
  [{ data: { targetId: 7 } }, '7'],
  [{ extra: '42' }, undefined],
  [{ extra: '{"title":"公告"}' }, undefined],
  [{ extra: ['a'] }, undefined],
  ['no JSON', undefined],
  [{}, undefined],
])('%j leads to the person %s', (click, userId) => {
  const payload = resolveAliyunPushPayload(click)
  expect(payload && pushUserId(payload)).toBe(userId)
})

test('only what a page may know reaches it, encoded', () => {
  const payload = { page: '/a/b?from=push', id: 1, title: 'secret', name: '', taskId: null, avatar: { url: 'x&y' } }
  // `title` is not on the list of keys, `name` and `taskId` are empty; the object travels as JSON
  // text, and the page's own query comes last.
  expect(buildPushPageUrl(payload)).toBe('/a/b?id=1&avatar=%7B%22url%22%3A%22x%26y%22%7D&from=push')
})
