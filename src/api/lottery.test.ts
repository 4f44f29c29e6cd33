import { expect, test } from 'vitest'
import { lotteryJoinInfoOf } from './lottery'

test.each([
  [{ ruleText: ' 专属模型;；优先体验；\n' }, { ruleText: ['专属模型', '优先体验'] }],
  [{ ruleText: ' ' }, { ruleText: [] }],
  [{ isJoined: 1, joined: false }, { joined: true }],
  [
    { joined: false, signupUserCount: '很多' },
    { joined: false, signupUserCount: 0 },
  ],
  [{ drawTime: '2030-01-02 03:04:05' }, { drawTime: new Date(2030, 0, 2, 3, 4, 5).getTime() }],
])('%j is read as %j', (record, info) => {
  expect(lotteryJoinInfoOf(record)).toEqual(info)
})
