import { afterEach, expect, test, vi } from 'vitest'
import { deviceInfo, openInSystem } from './device'

afterEach(() => void vi.unstubAllGlobals())

const ANDROID = 'Mozilla/5.0 (Linux; Android 14; V2301A Build/UP1A) AppleWebKit/537.36 Chrome/120.0 Mobile Safari/537.36'
const MAC =
  'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/605.1.15 (KHTML, like Gecko) Version/17.4 Safari/605.1.15'
const IPHONE = 'Mozilla/5.0 (iPhone; CPU iPhone OS 17_5 like Mac OS X) AppleWebKit/605.1.15 Version/17.5 Mobile Safari/604.1'

test.each([
  ['an Android phone', ANDROID, 5, { platform: 'android', deviceBrand: '', deviceModel: 'V2301A', osVersion: '14' }],
  ['an iPhone', IPHONE, 5, { platform: 'ios', deviceBrand: 'Apple', deviceModel: 'iPhone', osVersion: '17.5' }],
  ['an iPad', MAC, 5, { platform: 'ios', deviceBrand: 'Apple', deviceModel: 'iPad', osVersion: '17.4' }],
  ['a Mac', MAC, 0, { platform: 'web', deviceBrand: '', deviceModel: '', osVersion: '' }],
])('the browser of %s tells what it knows, and no more', (_, userAgent, maxTouchPoints, expected) => {
  vi.stubGlobal('navigator', { userAgent, maxTouchPoints })
  expect(deviceInfo()).toMatchObject(expected)
})

test('the phone itself knows better', () => {
  const told = { deviceBrand: 'vivo', deviceModel: 'V2301A', platform: 'android', system: '', osName: '', osVersion: '14' }
  vi.stubGlobal('phoneShell', { deviceInfo: () => told })
  expect(deviceInfo()).toEqual(told)
})

test('a phone opens its store for an update; a browser opens the web alone', () => {
  const store = 'market://details?id=com.example.app'
  expect(openInSystem(store)).toBe(false)
  const openOutside = vi.fn(async () => undefined)
  vi.stubGlobal('phoneShell', { openOutside })
  expect(openInSystem(store)).toBe(true)
  expect(openOutside).toHaveBeenCalledExactlyOnceWith(store)
})
