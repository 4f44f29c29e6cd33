import { expect, test, vi } from 'vitest'
import { httpGet } from '@/core/request'
import { getLotteryJoinPageInfo, lotteryJoinInfoOf } from './lottery'

vi.mock('@/core/request', () => ({ httpGet: vi.fn() }))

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

test('only the word of the server ends an activity, no broken server', async () => {
  vi.mocked(httpGet).mockRejectedValueOnce({ code: 500, msg: '活动已结束' })
  expect(await getLotteryJoinPageInfo()).toBe('ended')
  vi.mocked(httpGet).mockRejectedValueOnce({ statusCode: 500, data: {} })
  await expect(getLotteryJoinPageInfo()).rejects.toMatchObject({ statusCode: 500 })
})
