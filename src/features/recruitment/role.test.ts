import { beforeEach, expect, test, vi } from 'vitest'
import { switchRole } from '@/api/recruitment'
import { getClientInfo } from '@/core/account'
import { AskerGone } from '@/core/asker'
import { storage } from '@/platform/storage'
import { applyPendingRecruitRole, recruitRole, switchRecruitRole, wishToRecruit } from './role'

vi.mock('@/api/recruitment')
vi.mock('@/core/account')

beforeEach(() => {
  localStorage.clear()
  vi.resetAllMocks()
  storage.set('clientInfo', { zhaopinrole: -1, clientInfo: { id: 60001 } })
})

test('a switch is kept with its token, and the sign-in answer stays as it was', async () => {
  vi.mocked(getClientInfo).mockResolvedValue({ code: 200, zhaopinrole: 0, zhaopintoken: 'Z' })
  expect(recruitRole()).toBeUndefined()
  await switchRecruitRole('seeker')
  expect(switchRole).toHaveBeenCalledWith('60001', 'DEFAULT')
  expect([recruitRole(), storage.get('zhaopintoken')]).toEqual(['seeker', 'Z'])
  expect(storage.get('clientInfo')).toEqual({ zhaopinrole: -1, clientInfo: { id: 60001 } })
})

test('a wish to hire comes true once, also when the server is out of reach', async () => {
  await applyPendingRecruitRole()
  expect(switchRole).not.toHaveBeenCalled()
  wishToRecruit()
  vi.mocked(switchRole).mockRejectedValue(new Error())
  await applyPendingRecruitRole()
  await applyPendingRecruitRole()
  expect(switchRole).toHaveBeenCalledTimes(1)
  expect(recruitRole()).toBe('recruiter')
})

test('the wish of one user makes nobody else a recruiter', async () => {
  wishToRecruit()
  vi.mocked(switchRole).mockRejectedValue(new AskerGone())
  await applyPendingRecruitRole()
  expect(recruitRole()).toBeUndefined()
})

test('whoever has chosen to look for work meanwhile stays with that', async () => {
  wishToRecruit()
  storage.set('zhaopinrole', '0')
  await applyPendingRecruitRole()
  expect(switchRole).not.toHaveBeenCalled()
  expect(recruitRole()).toBe('seeker')
})
