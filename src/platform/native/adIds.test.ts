import { afterEach, expect, test, vi } from 'vitest'
import { deviceInfo } from '../device'
import { collectAdDeviceIds } from './adIds'

vi.mock('../device', () => ({ deviceInfo: vi.fn() }))
afterEach(() => vi.unstubAllGlobals())

const fails = () => Promise.reject(new Error('not supported'))
const iPhone = {
  advertisingIdentifier: async () => 'A',
  identifierForVendor: async () => ' V ',
  trackingAuthorizationStatus: async () => 0,
  requestTrackingAuthorization: async () => 3,
}

test.each([
  ['android', '15', { oaid: async () => ({ oaid: ' O ' }) }, { oceanengineDevice: { platform: 'android', oaid: 'O' } }],
  ['android', '15', { oaid: fails }, { oceanengineDevice: { platform: 'android', oaid: '' } }],
  ['ios', '18.0', iPhone, { primaryId: 'A', oceanengineDevice: { platform: 'ios', idfa: 'A', idfv: 'V' } }],
  ['ios', '18.0', { ...iPhone, trackingAuthorizationStatus: async () => 2 }, { idfa: '', primaryId: 'V' }],
  ['ios', '', { ...iPhone, trackingAuthorizationStatus: fails }, { idfa: 'A' }],
  ['ios', '13.7', { ...iPhone, advertisingIdentifier: async () => '00000000-0000-0000-0000-000000000000' }, { idfa: '' }],
  ['harmony', '5.0', {}, { primaryId: '', oceanengineDevice: undefined }],
])('%s %s', async (platform, osVersion, adIds, expected) => {
  vi.mocked(deviceInfo).mockReturnValue({ platform, osVersion } as ReturnType<typeof deviceInfo>)
  vi.stubGlobal('phoneShell', { adIds })
  expect({ oceanengineDevice: undefined, ...(await collectAdDeviceIds()) }).toMatchObject(expected)
})
