import { expect, test } from 'vitest'
import { isHiddenConversation, normalizeConversation, type ConversationItem } from './conversationItems'
import { mergeConversations } from './conversationNews'

test.each([
  [{}, undefined],
  [{ userId: 'a' }, 'C2Ca'],
  [{ groupId: 'g' }, 'GROUPg'],
  [{ conversation_id: 'C2Cb', userId: 'a' }, 'C2Cb'],
])('conversation of %j', (record, id) => {
  expect(normalizeConversation(record)?.conversationID).toBe(id)
})

test('times in seconds, milliseconds and words are the same moment', () => {
  const moment = new Date(2026, 2, 5, 9, 30).getTime()
  for (const MsgTime of [moment / 1000, String(moment / 1000), moment, '2026-03-05 09:30:00']) {
    expect(normalizeConversation({ userID: 'a', MsgTime })?.time).toBe(moment)
  }
})

const row = (conversationID: string, more: Partial<ConversationItem> = {}): ConversationItem => ({
  conversationID,
  userID: '',
  name: '',
  avatar: '',
  unread: 0,
  relationType: 0,
  preview: '',
  time: 0,
  ...more,
})

test('the server orders what it lists and takes nothing away that it does not tell', () => {
  const merged = mergeConversations(
    [row('new'), row('a', { unread: 3, preview: '好', relationType: 1 }), row('b', { relationType: 1 })],
    [row('b', { unread: 1, relationType: 3 }), row('a')],
  )
  expect(merged.map(({ conversationID }) => conversationID)).toEqual(['new', 'b', 'a'])
  expect(merged[1]).toMatchObject({ unread: 1, relationType: 3 })
  expect(merged[2]).toMatchObject({ unread: 3, preview: '好', relationType: 1 })
})

test.each([
  [{ name: '平台消息' }, true],
  [{ userID: 'SystemNotice' }, true],
  [{ name: '陈静' }, false],
])('%j is one of the service itself: %s', (more, isHidden) => {
  expect(isHiddenConversation(row('C2Ca', more))).toBe(isHidden)
})
