/*
 * Checks the build settings and the manifest made from them, both from one valid, made-up set. The
 * first test spoils some values and reads the error; the second holds the manifest against the
 * project's own files. Those are read relative to the working directory, so the tests have to run
 * from the project root.
 */
import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { APP_NAME } from '@/core/config'
import { appManifest } from './manifest'
import { readSettings } from './settings'

/**
 * Each value only has to match its pattern in `SETTINGS`, so `repeat` supplies the length: "wx"
 * and 16 times "a" is a valid WeChat id. `VITE_PAYMENT_URL` is empty because its pattern accepts
 * nothing else.
 */
const settings = {
  VITE_API_BASE_URL: 'https://api.example.com',
  VITE_WS_BASE_URL: 'wss://api.example.com',
  VITE_SPEECH_SOCKET_URL: 'wss://speech.example.com/ws/speech',
  VITE_WEB_ORIGIN: 'https://www.example.com',
  VITE_DIGITAL_HUMAN_URL: 'https://people.example.com/',
  VITE_SIGNUP_PAGE_URL: 'https://www.example.com/signup',
  VITE_AI_SAMPLE_URL: 'https://files.example.com/samples',
  VITE_WEB_PAGE_UPLOAD_URL: 'https://api.example.com/upload',
  VITE_PAYMENT_URL: '',
  SHELL_APP_ID: '__EXAMPLE_APP_',
  SHELL_ADVERTISING_ID: '1'.repeat(12),
  SHELL_UNIVERSAL_LINK: 'https://links.example.com/app/',
  SHELL_WECHAT_APP_ID: `wx${'a'.repeat(16)}`,
  SHELL_WECHAT_MINI_PROGRAM_ID: `wx${'b'.repeat(16)}`,
  SHELL_STATISTICS_ANDROID_KEY: 'c'.repeat(24),
  SHELL_PUSH_ANDROID_KEY: '2'.repeat(9),
  SHELL_PUSH_ANDROID_SECRET: 'd'.repeat(32),
  SHELL_PUSH_IOS_KEY: '3'.repeat(9),
  SHELL_PUSH_IOS_SECRET: 'e'.repeat(32),
  SHELL_PUSH_HONOR_APP_ID: '4'.repeat(9),
  SHELL_PUSH_HUAWEI_APP_ID: '5'.repeat(9),
  SHELL_PUSH_OPPO_KEY: 'f'.repeat(32),
  SHELL_PUSH_OPPO_SECRET: '0'.repeat(32),
  SHELL_PUSH_VIVO_KEY: '1'.repeat(32),
  SHELL_PUSH_VIVO_APP_ID: '6'.repeat(9),
  SHELL_PUSH_XIAOMI_ID: '7'.repeat(19),
  SHELL_PUSH_XIAOMI_KEY: '8'.repeat(13),
  SHELL_HARMONY_BUNDLE_NAME: 'com.example.app',
  SHELL_HARMONY_CERTIFICATE: 'app.cer',
  SHELL_HARMONY_PROFILE: 'app.p7b',
  SHELL_HARMONY_KEY_STORE: 'app.p12',
  SHELL_HARMONY_KEY_PASSWORD: 'A'.repeat(90),
  SHELL_HARMONY_STORE_PASSWORD: 'B'.repeat(90),
}

test('every missing or malformed setting is named, and no value repeated', () => {
  // `toBe` compares identity: valid settings come back as the same object.
  expect(readSettings(settings)).toBe(settings)
  // `undefined` is reported as missing, the other five as malformed. The bundle name is well
  // formed but equals `PACKAGE_NAME`, which its pattern rules out.
  const wrong = {
    ...settings,
    VITE_API_BASE_URL: '/sandbox',
    VITE_DIGITAL_HUMAN_URL: '/sandbox/digital-human',
    VITE_PAYMENT_URL: '/sandbox/payment-services',
    SHELL_WECHAT_APP_ID: undefined,
    SHELL_HARMONY_BUNDLE_NAME: 'com.velmo.quorvane',
    SHELL_HARMONY_KEY_PASSWORD: 'hunter2',
  }
  // The text must occur in the message as one piece, so the lines have to keep the order of
  // `SETTINGS`, and a value repeated between them would break the match.
  expect(() => readSettings(wrong)).toThrow(
    [
      'VITE_API_BASE_URL is malformed: an https origin without a trailing "/"',
      'VITE_DIGITAL_HUMAN_URL is malformed: an https address',
      'VITE_PAYMENT_URL is malformed: empty, for in a phone people pay for real',
      'SHELL_WECHAT_APP_ID is missing: "wx" and 16 lower-case hexadecimal digits',
      'SHELL_HARMONY_BUNDLE_NAME is malformed: a bundle name other than com.velmo.quorvane',
      'SHELL_HARMONY_KEY_PASSWORD is malformed: 90 upper-case hexadecimal digits',
    ].join('\n'),
  )
})

test('all builds share one name and version', () => {
  const manifest = appManifest(settings)
  expect(manifest.versionName).toBe(JSON.parse(readFileSync('package.json', 'utf8')).version)
  expect(readFileSync('index.html', 'utf8')).toContain(`<title>${APP_NAME}</title>`)
  // Only the host of the universal link is kept; its path `/app/` is dropped.
  expect(manifest.platforms.ios.associatedDomains).toEqual(['applinks:links.example.com'])
})
