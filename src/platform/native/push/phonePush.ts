import { isIosDevice } from '../../device'
import { shellPlugin, type PushPlugin } from '../shell'
import type { PushChannel, PushEvents, PushService } from './service'

const CLICK_EVENTS = ['onNotificationOpened', 'onNotificationClick', 'onNotificationClicked', 'onNotificationOpenedWithAction']

const plugin = () => shellPlugin('Aliyun-Push')
const ignore = () => undefined

/** No step of the set-up may keep the next from running. */
function attempt<T>(step: () => T): T | undefined {
  try {
    return step()
  } catch {
    return undefined
  }
}

function startOnAndroid(push: PushPlugin, events: PushEvents, channel: PushChannel): void {
  attempt(() =>
    shellPlugin('Aliyun-Push-NotificationChannel')?.createChannel?.({ id: 'default_channel', importance: 3, ...channel }),
  )
  attempt(() => push.setLogLevel?.({ level: 'debug' }))
  attempt(() => push.registerLog?.(ignore))
  push.registerPush?.(({ event = '', code, data }) => {
    if (CLICK_EVENTS.includes(event)) return events.clicked(data)
    if (event !== 'registerPush' || code !== 'success') return
    events.registered({ data })
    setTimeout(() => attempt(() => shellPlugin('Aliyun-ThirdPush')?.registerThirdPush?.(events.clicked)), 1500)
  })
}

function startOnIos(push: PushPlugin, events: PushEvents): void {
  attempt(() => push.turnOnDebug?.())
  push.setNotificationCallback?.(ignore)
  push.setNotificationResponseCallback?.(response => events.clicked(response?.data))
  push.setMessageCallback?.(ignore)
  push.showNoticeWhenForeground?.({ enable: true })
  // The id comes with or without the permission, a little after the user has decided.
  const decided = () => void setTimeout(() => events.registered(), 800)
  attempt(() => (push.requestNotificationAuthorization ?? push.registerAPNS)?.call(push, decided))
}

/** The push service of the phone shell. */
export const phonePush: PushService = {
  start(events, channel) {
    const push = plugin()
    const start = isIosDevice() ? push?.setNotificationCallback && startOnIos : push?.registerPush && startOnAndroid
    if (!push || !start) return false
    return attempt(() => (start(push, events, channel), true)) ?? false
  },

  getDeviceId(answer) {
    const result = attempt(() => plugin()?.getDeviceId?.())
    if (result) answer(result)
    else attempt(() => plugin()?.getDeviceId?.(answer))
  },

  clearBadge: () => void attempt(() => plugin()?.setBadgeNum?.({ badge: 0 })),
}
