import { expect, test } from 'vitest'
import { withAccountIdParam } from './invitationText'

test.each([
  ['https://a.cn/r', 'https://a.cn/r?clientAccountId=%E7%94%B2%2F7'],
  ['https://a.cn/r?', 'https://a.cn/r?clientAccountId=%E7%94%B2%2F7'],
  ['https://a.cn/r?code=A', 'https://a.cn/r?code=A&clientAccountId=%E7%94%B2%2F7'],
  ['https://a.cn/r?code=A&', 'https://a.cn/r?code=A&clientAccountId=%E7%94%B2%2F7'],
  ['https://a.cn/r?clientAccountId=1&code=A', 'https://a.cn/r?clientAccountId=%E7%94%B2%2F7&code=A'],
  ['https://a.cn/r?myclientAccountId=1', 'https://a.cn/r?myclientAccountId=1&clientAccountId=%E7%94%B2%2F7'],
  ['', ''],
])('%j names its sender as %j', (link, named) => {
  expect(withAccountIdParam(link, '甲/7')).toBe(named)
  expect(withAccountIdParam(link, '')).toBe(link)
})
