import { deviceInfo } from '../device'
import { shellPlugin, type AdIdService } from './shell'

/** The ids by which advertisers know a phone; empty where the phone or its user withholds them. */
interface AdDeviceIds {
  platform: string
  oaid?: string
  idfa?: string
  idfv?: string
  primaryId: string
  /** The record that the server takes; none on platforms without such ids. */
  oceanengineDevice?: Record<string, string>
}

const TRACKING_UNDECIDED = 0
const TRACKING_ALLOWED = 3
const NO_IDFA = '00000000-0000-0000-0000-000000000000'

async function read(ask: () => Promise<string | undefined> | undefined): Promise<string> {
  try {
    return (await ask())?.trim() ?? ''
  } catch {
    return ''
  }
}

/** Never rejects. On an iPhone it may show the system's question about tracking. */
export async function collectAdDeviceIds(): Promise<AdDeviceIds> {
  const { platform, osVersion } = deviceInfo()
  const plugin = shellPlugin('adIds')

  if (platform === 'android') {
    const oaid = await read(async () => (await plugin?.oaid())?.oaid)
    return { platform, oaid, primaryId: oaid, oceanengineDevice: { platform, oaid } }
  }
  if (platform === 'ios') {
    const idfa = await read(async () => {
      if (!plugin || !(await mayTrack(plugin, osVersion))) return ''
      const id = await plugin.advertisingIdentifier()
      return id === NO_IDFA ? '' : id
    })
    const idfv = await read(() => plugin?.identifierForVendor())
    return { platform, idfa, idfv, primaryId: idfa || idfv, oceanengineDevice: { platform, idfa, idfv } }
  }
  return { platform, primaryId: '' }
}

/** Systems before 14 leave it to the app. */
async function mayTrack(plugin: AdIdService, osVersion: string): Promise<boolean> {
  if (Number(/\d+/.exec(osVersion)?.[0] ?? 0) < 14) return true
  const status = await plugin.trackingAuthorizationStatus()
  return (status === TRACKING_UNDECIDED ? await plugin.requestTrackingAuthorization() : status) === TRACKING_ALLOWED
}
