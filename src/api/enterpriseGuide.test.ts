import { beforeEach, expect, test, vi } from 'vitest'
import { httpGet } from '@/core/request'
import { getCertDraftDetail, searchEnterprisesToCreate, searchEnterprisesToJoin } from './enterpriseGuide'

vi.mock('@/core/request', () => ({ httpGet: vi.fn() }))
beforeEach(() => void vi.mocked(httpGet).mockReset())
const answer = (body: object) => vi.mocked(httpGet).mockResolvedValue(body)

test('the searches say yes in different ways', async () => {
  answer({ code: 200, data: [{ existsInSystem: 0, joined: 0 }, { existsInSystem: 1, joined: 1 }, { pendingJoinApply: true }] })
  expect(await searchEnterprisesToCreate('北')).toMatchObject([
    { existsInSystem: true, joined: true, pendingJoinApply: false },
    { existsInSystem: false, joined: false },
    { existsInSystem: false, joined: false, pendingJoinApply: true },
  ])
  answer({ code: 200, data: { rows: [{ joined: true }, { joined: false, pendingJoinApply: true }] } })
  expect(await searchEnterprisesToJoin('北')).toMatchObject([{ joined: true }, { joined: false, pendingJoinApply: true }])
})

test('a draft names its company in many ways, and may stand alone', async () => {
  answer({
    name: '北程科技',
    organizationCode: 'X',
    regAddress: '杭州',
    legalRepresentative: '沈国栋',
    idCardBackFileUrl: '/b.png',
  })
  expect(await getCertDraftDetail('70')).toEqual({
    companyName: '北程科技',
    creditCode: 'X',
    registeredAddress: '杭州',
    legalPerson: '沈国栋',
    businessLicenseFileUrl: '',
    idCardFrontFileUrl: '',
    idCardBackFileUrl: '/b.png',
    idCardHandheldFileUrl: '',
  })
})
