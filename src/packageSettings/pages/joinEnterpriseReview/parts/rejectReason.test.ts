import { expect, test } from 'vitest'
import { rejectReasonOf } from './rejectReason'

test.each([
  ['', '重复申请', '重复申请'],
  ['  ', '重复申请', '重复申请'],
  [' 已离职 ', '重复申请', '其他原因：已离职'],
  ['其他原因：已离职', '', '其他原因：已离职'],
  [' ', '', ''],
])('typed %j beside %j is sent as %j', (typed, chosen, sent) => expect(rejectReasonOf(typed, chosen)).toBe(sent))
