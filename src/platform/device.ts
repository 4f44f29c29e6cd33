import { shellPlugin, type DeviceInfo } from './native/shell'

const SYSTEMS = [
  { platform: 'ios', osName: 'iOS', pattern: /(?:iPhone|iPad).*? OS ([\d_]+)/ },
  // An iPad calls itself a Mac; no Mac is touched.
  { platform: 'ios', osName: 'iOS', pattern: /Macintosh.*? Version\/([\d.]+)/, touched: true },
  { platform: 'harmony', osName: 'HarmonyOS', pattern: /OpenHarmony ([\d.]+)/ },
  { platform: 'android', osName: 'Android', pattern: /Android ([\d.]+)/ },
]

/** What a browser tells of the phone; its maker is not among that. */
function browserInfo(): DeviceInfo {
  const agent = navigator.userAgent
  for (const { platform, osName, pattern, touched } of SYSTEMS) {
    const version = pattern.exec(agent)?.[1]
    if (!version || (touched && navigator.maxTouchPoints < 2)) continue
    const osVersion = version.replaceAll('_', '.')
    const isApple = platform === 'ios'
    const deviceModel = isApple
      ? (/iPhone/.exec(agent)?.[0] ?? 'iPad')
      : (/; ([^;)]+?)(?: Build\/[^)]*)?\)/.exec(agent)?.[1] ?? '')
    return { deviceBrand: isApple ? 'Apple' : '', deviceModel, platform, system: `${osName} ${osVersion}`, osName, osVersion }
  }
  return { deviceBrand: '', deviceModel: '', platform: 'web', system: '', osName: '', osVersion: '' }
}

export const deviceInfo = (): DeviceInfo => shellPlugin('deviceInfo')?.() ?? browserInfo()

export const isIosDevice = (): boolean => deviceInfo().platform === 'ios'

/** Language tags of the phone, the preferred one first. */
export const deviceLanguages = (): readonly string[] => navigator.languages ?? [navigator.language]

/** Sets the language in which the app is read out. */
export const setSpokenLanguage = (tag: string): void => void (document.documentElement.lang = tag)

/** Whether the user has asked the phone for less motion. */
export const wantsLessMotion = (): boolean => matchMedia('(prefers-reduced-motion: reduce)').matches

export const isOnline = (): boolean => navigator.onLine

/** Whether the connection is slow, as far as the phone tells: iPhones do not. */
export const isLineSlow = (): boolean => {
  const { connection } = navigator as { connection?: { effectiveType: string } }
  return !!connection && connection.effectiveType !== '4g'
}

/** Calls back with every change between a connection and none. */
export function onNetworkChange(listener: (online: boolean) => void): () => void {
  const online = () => listener(true)
  const offline = () => listener(false)
  addEventListener('online', online)
  addEventListener('offline', offline)
  return () => {
    removeEventListener('online', online)
    removeEventListener('offline', offline)
  }
}

/**
 * Whether the text is now there for pasting. iPhones only copy while the user's press lasts: call it then, with a promise of what
 * has yet to come. One that fails or gives nothing is not copied.
 */
export async function copyText(text: string | Promise<string>): Promise<boolean> {
  try {
    if (typeof text === 'string') await navigator.clipboard.writeText(text)
    else {
      const blob = text.then(words =>
        words ? new Blob([words], { type: 'text/plain' }) : Promise.reject(new Error('Nothing to copy')),
      )
      // The browser may have refused before it comes.
      blob.catch(() => undefined)
      await navigator.clipboard.write([new ClipboardItem({ 'text/plain': blob })])
    }
    return true
  } catch {
    return false
  }
}

export function vibrate(milliseconds = 15): void {
  const vibratePhone = shellPlugin('vibrate') ?? navigator.vibrate?.bind(navigator)
  vibratePhone?.(milliseconds)
}

/** The number on the app's icon; 0 removes it. */
export function setAppBadge(count: number): void {
  const setBadge = shellPlugin('setBadge')
  if (setBadge) return setBadge(count)
  const badge = navigator as Navigator & { setAppBadge?: (count: number) => Promise<void> }
  badge.setAppBadge?.(count).catch(() => undefined)
}

/** Opens an address outside the app. A browser takes http and https only, and answers false for any other. */
export function openInSystem(address: string): boolean {
  const open = shellPlugin('openOutside')
  if (open) {
    open(address).catch(() => undefined)
    return true
  }
  if (!/^https?:\/\//i.test(address)) return false
  window.open(address, '_blank', 'noopener')
  return true
}
