import { expect, test } from 'vitest'
import { readBusinessEvent } from '@/realtime/businessSocket'
import { maskInviteePhone } from './useInviteeEvents'

test.each([
  [{ type: 31, data: { recordId: 5 } }, 31, { recordId: 5 }],
  [{ eventType: '31', phone: '1' }, 31, { eventType: '31', phone: '1' }],
  [{ data: '{"type":31,"id":5}' }, 31, { type: 31, id: 5 }],
  [JSON.stringify({ type: 30 }), 30, { type: 30 }],
  ['hello', 0, {}],
])('the event in %j', (frame, type, record) => {
  expect(readBusinessEvent(JSON.stringify(frame))).toEqual({ type, record })
})

test.each([
  ['13912345678', '139****5678'],
  ['139**78', '139****78'],
  ['12345', '12345'],
  ['', ''],
])('%s is shown as %s', (phone, shown) => {
  expect(maskInviteePhone(phone)).toBe(shown)
})
