import { beforeEach, expect, test, vi } from 'vitest'
import { getClientInfo } from '@/core/account'
import { storage } from '@/platform/storage'
import { firstStep, saveDraft } from './pages/creditInfoFill/parts/draft'
import { buildCreditFillInviteLink } from './pages/creditInfoFill/parts/inviteLink'
import { formatSubmitTime } from './pages/creditSubmitStatus/submitTime'

vi.mock('@/core/account', async original => ({ ...(await original<object>()), getClientInfo: vi.fn() }))
vi.mock('@/core/config', async original => ({
  ...(await original<object>()),
  webOrigin: 'https://www.example.com',
  devWebOrigin: 'https://dev.example.com',
}))

beforeEach(() => storage.remove('creditInfoFillDraft_v1'))

test('the user goes on where they stopped at this company, unless the link names a step', () => {
  expect(firstStep(undefined, '7', 8)).toBe(1)
  saveDraft({ step: 6, esid: '7', companyName: '' })
  expect([undefined, '9', 'x', '2'].map(step => firstStep(step, '7', 8))).toEqual([6, 6, 6, 2])
  expect(firstStep(undefined, '8', 8)).toBe(1)
  storage.set('creditInfoFillDraft_v1', JSON.stringify({ step: 0, esid: '7' }))
  expect(firstStep(undefined, '7', 8)).toBe(1)
})

test('an invitation names only what is known, and developers invite to their own site', async () => {
  const invite = { qualificationCode: 'T 1', userId: '5', esId: '7', companyName: '甲&乙', creditCode: '' }
  vi.mocked(getClientInfo).mockResolvedValueOnce({ code: 500, isdev: 0 })
  expect(await buildCreditFillInviteLink(invite)).toBe(
    'https://www.example.com/#/packageSettings/pages/inviteCertify/inviteCertify?' +
      `qualificationCode=T%201&userId=5&esId=7&companyName=${encodeURIComponent('甲&乙')}`,
  )
  vi.mocked(getClientInfo).mockResolvedValueOnce({ code: 200, data: { isdev: '0' } })
  expect(await buildCreditFillInviteLink(invite)).toMatch(/^https:\/\/dev\./)
})

test.each([
  ['2025-3-7 9:05', '2025年03月07日 09:05:00'],
  ['2025-12-17', '2025年12月17日'],
  [' 昨天 ', '昨天'],
  ['', ''],
])('"%s" reads "%s"', (text, shown) => expect(formatSubmitTime(text)).toBe(shown))
