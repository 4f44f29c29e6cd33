import { savePushClientId } from '@/api/account'
import { fieldsOf, textOf } from '@/core/answer'
import { session } from '@/core/session'
import { onSessionStart } from '@/core/sessionLife'
import { translateText } from '@/i18n'
import { isIosDevice } from '@/platform/device'
import { pushService } from '@/platform/native/push'
import { storage } from '@/platform/storage'
import { handleAliyunPushClickData } from './clicks'

/** The id under which the push service knows this phone. It outlives every session. */
const ID_KEY = 'pushClientId'

/** When to look for an id that has not come by itself, counted from the start. An iPhone may need half a minute. */
const idChecks = () => (isIosDevice() ? [500, 1500, 3000, 6000, 10_000, 15_000, 25_000] : [5000])
const START_RETRY_MS = 2000

let started = false
let retryScheduled = false

const hasDeviceId = (): boolean => !!textOf(storage.get(ID_KEY))

function extractAliyunDeviceId(answer: unknown): string {
  const top = fieldsOf(answer)
  const data = fieldsOf(top.data)
  return textOf(data.deviceId, top.deviceId, data.deviceID, top.deviceID)
}

/** Sends this phone the notifications of whoever is signed in. */
function bindPushClient(): void {
  const [clientId, { accountId }] = [textOf(storage.get(ID_KEY)), session]
  if (!clientId || !/^\d+$/.test(accountId)) return
  savePushClientId(accountId, clientId, textOf(storage.get('deviceBrand'))).catch(() => undefined)
}
onSessionStart(bindPushClient)

function saveAliyunDeviceId(id: string): boolean {
  if (!id) return false
  const isNew = id !== storage.get(ID_KEY)
  storage.set(ID_KEY, id)
  // Whoever signed in before the id came would get no notifications until the next sign-in.
  if (isNew) bindPushClient()
  return true
}

const syncAliyunDeviceId = (): void => pushService().getDeviceId(answer => void saveAliyunDeviceId(extractAliyunDeviceId(answer)))

const syncMissingDeviceId = (): void => void (hasDeviceId() || syncAliyunDeviceId())

function initAliyunNativePush(): void {
  started = pushService().start(
    {
      registered: answer => void (saveAliyunDeviceId(extractAliyunDeviceId(answer)) || syncAliyunDeviceId()),
      clicked: handleAliyunPushClickData,
    },
    { name: translateText('默认通知'), desc: translateText('接收推送消息') },
  )
  if (started) for (const delay of idChecks()) setTimeout(syncMissingDeviceId, delay)
}

/** At the launch, once the first page has had its turn. */
export const scheduleAliyunNativePushInit = (): void => void setTimeout(initAliyunNativePush)

/**
 * Whenever the app comes to the front: tries again what has not worked yet. The account may have lost this phone meanwhile, as
 * when its owner signs out on another one.
 */
export function retryAliyunNativePushInitIfNeeded(): void {
  bindPushClient()
  if (hasDeviceId()) return
  if (started) return syncAliyunDeviceId()
  if (retryScheduled) return
  retryScheduled = true
  setTimeout(() => {
    retryScheduled = false
    if (!started && !hasDeviceId()) initAliyunNativePush()
  }, START_RETRY_MS)
}
