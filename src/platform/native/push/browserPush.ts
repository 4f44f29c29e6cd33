import { createApp, h, type App } from 'vue'
import { storage } from '../../storage'
import type { PushService } from './service'

const DEVICE_KEY = 'platform:pushDevice'

interface PushMessage {
  title: string
  text: string
}

function deviceId(): string {
  const known = storage.get<string>(DEVICE_KEY)
  if (known) return known
  const created = `web${crypto.getRandomValues(new Uint32Array(3)).join('')}`
  storage.set(DEVICE_KEY, created)
  return created
}

let banner: App | undefined

/** A newer notification takes the place of the one in sight. */
async function showBanner({ title, text }: PushMessage, onTap: () => void): Promise<void> {
  const { default: PushBanner } = await import('./PushBanner.vue')
  banner?.unmount()
  const host = document.createElement('div')
  document.body.append(host)
  const app = createApp({
    render: () => h(PushBanner, { title, text, onTap, onClosed: () => app.unmount() }),
    unmounted: () => host.remove(),
  })
  banner = app
  app.mount(host)
}

/** A browser hears notifications on an event stream, where the build names one, and shows them over the page. */
export const browserPush: PushService = {
  start(events) {
    const address = import.meta.env.VITE_PUSH_URL
    if (!address) return false
    const stream = new EventSource(`${address}/${deviceId()}`)
    stream.onmessage = ({ data }) => {
      const message = JSON.parse(data as string) as PushMessage
      void showBanner(message, () => events.clicked(message))
    }
    events.registered({ deviceId: deviceId() })
    return true
  },
  getDeviceId: answer => answer({ deviceId: deviceId() }),
  clearBadge: () => undefined,
}
