import { expect, test } from 'vitest'
import type { ImMessage } from '@/im/sdk'
import { beginsAnew, changeMessage, joinNewest, mergeMessages, toChatMessage, withWaiting, type ChatMessage } from './messages'

const message = (type: string, payload: object, from = 'b') =>
  ({ ID: '1', from, time: 100, type, payload, nick: '', avatar: '' }) as unknown as ImMessage
const call = (action: number, more: object, from = 'b') =>
  message('TIMCustomElem', {
    data: JSON.stringify({
      businessID: 1,
      actionType: action,
      inviter: from,
      data: JSON.stringify({ businessID: 'av_call', ...more }),
    }),
  })

test.each([
  [call(1, { call_end: 65, call_type: 1 }), '📞 语音通话 通话时长 01:05'],
  [call(2, { call_type: 2 }), '📞 视频通话 对方已取消'],
  [call(2, { call_type: 2 }, 'a'), '📞 视频通话 已取消'],
  [call(1, {}), undefined],
  [
    message('TIMCustomElem', { data: JSON.stringify(JSON.stringify({ businessID: 'quorvane_image', url: 'https://a/u' })) }),
    'https://a/u',
  ],
  [message('TIMCustomElem', { data: '{', description: '名片' }), '名片'],
  [message('TIMFileElem', { fileUrl: 'https://a/f' }), 'https://a/f'],
  [message('TIMSoundElem', { url: 'javascript:f()' }), ''],
  [message('TIMGroupTipElem', {}), undefined],
])('message %#', (source, content) => {
  expect(toChatMessage(source, 'a')?.content).toBe(content)
})

test.each([
  ['../../a.pdf', 'a.pdf'],
  ['合同\u202Efdp.apk', '合同fdp.apk'],
  ['合同.pdf', '合同.pdf.apk', 'https://a/f.apk'],
])("another's file %j is shown as %s", (fileName, shown, fileUrl?) => {
  expect(toChatMessage(message('TIMFileElem', { fileName, fileUrl }), 'a')?.fileName).toBe(shown)
})

test('a message comes once, and of a call only its last record stays, where the first one stood', () => {
  const text = (id: string, more = {}) => ({ id, time: 0, ...more }) as ChatMessage
  const list = mergeMessages([text('1', { callRoom: '7' }), text('2')], [text('2'), text('3', { callRoom: '7' }), text('4')])
  expect(list.map(({ id }) => id)).toEqual(['3', '2', '4'])
})

const said = (ids: string, time = 0) => [...ids].map(id => ({ id, time }) as ChatMessage)
const idsOf = (list: readonly ChatMessage[]) => list.map(({ id }) => id).join('')

test('a message is changed where it stands; an older one, not loaded yet, does not come last', () => {
  const [older, shown] = said('ab', 5) as [ChatMessage, ChatMessage]
  expect(changeMessage(said('bc'), 'b', shown)[0]).toBe(shown)
  expect(idsOf(changeMessage(said('bc'), 'a', older))).toBe('bc')
  expect(idsOf(changeMessage(said('bc'), 'b'))).toBe('c')
})

test.each([
  ['first look', '', 'cd', 'cd', false],
  ['what was said within one second keeps its order', 'abcd', 'cde', 'abcde', true],
  ['something came while the page was on its way', 'bcdx', 'cd', 'bcdx', true],
  ['so much was missed that there would be a gap', 'ab', 'yz', 'yz', false],
  ['and one more came by itself', 'abz', 'yz', 'yz', false],
])('%s', (_, list, newest, shown, isJoined) => {
  const joined = joinNewest(said(list, list.startsWith('ab') && newest.startsWith('y') ? 1 : 5), said(newest, 5))
  expect([idsOf(joined.list), joined.isJoined]).toEqual([shown, isJoined])
})

test('what is still to go out stands last, what was refused where it was written', () => {
  const [refused, waiting] = [
    { ...said('r', 3)[0]!, status: 'failed' },
    { ...said('w', 0)[0]!, status: 'sending' },
  ] as const
  expect(idsOf(withWaiting([...said('ab', 1), ...said('cd', 5)], [refused, waiting]))).toBe('abrcdw')
})

test('the time stands above a message after more than five minutes', () => {
  const at = (minutes: number) => ({ time: minutes * 60_000 }) as ChatMessage
  expect([beginsAnew(at(5), at(0)), beginsAnew(at(5.1), at(0)), beginsAnew(at(0))]).toEqual([false, true, true])
})
