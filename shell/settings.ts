/** On Android, and as the bundle id on iOS; HarmonyOS has a name of its own. */
export const PACKAGE_NAME = 'com.velmo.quorvane'

interface Setting {
  /** What a valid value looks like, in words. */
  form: string
  test: RegExp
}

const digits = (count: number): Setting => ({ form: `${count} digits`, test: new RegExp(`^\\d{${count}}$`) })
const hexadecimal = (count: number): Setting => ({
  form: `${count} lower-case hexadecimal digits`,
  test: new RegExp(`^[0-9a-f]{${count}}$`),
})
const SIGNING_PASSWORD: Setting = { form: '90 upper-case hexadecimal digits', test: /^[0-9A-F]{90}$/ }
const FILE: Setting = { form: 'the path of a file on the build machine', test: /\S/ }
const WECHAT_ID: Setting = { form: '"wx" and 16 lower-case hexadecimal digits', test: /^wx[0-9a-f]{16}$/ }
const PAGE: Setting = { form: 'an https address', test: /^https:\/\/\S+$/ }
const ORIGIN: Setting = { form: 'an https origin without a trailing "/"', test: /^https:\/\/[^/\s]+$/ }

/**
 * What differs from build to build, by the name of its environment variable. Ids, keys and passwords come from there or
 * from `.env.local`, never from the code; those that begin with SHELL_ never reach the app's own scripts.
 */
const SETTINGS = {
  /** Addresses of the app itself, which in a browser may be paths. */
  VITE_API_BASE_URL: ORIGIN,
  VITE_WS_BASE_URL: { form: 'a wss origin without a trailing "/"', test: /^wss:\/\/[^/\s]+$/ },
  VITE_SPEECH_SOCKET_URL: { form: 'a wss address ending in "/ws/speech"', test: /^wss:\/\/[^/\s]+\/ws\/speech$/ },
  VITE_WEB_ORIGIN: ORIGIN,
  VITE_DIGITAL_HUMAN_URL: PAGE,
  VITE_SIGNUP_PAGE_URL: PAGE,
  VITE_AI_SAMPLE_URL: PAGE,
  VITE_WEB_PAGE_UPLOAD_URL: PAGE,
  VITE_PAYMENT_URL: { form: 'empty, for in a phone people pay for real', test: /^$/ },

  SHELL_APP_ID: { form: '14 characters', test: /^\S{14}$/ },
  SHELL_ADVERTISING_ID: digits(12),
  SHELL_UNIVERSAL_LINK: { form: 'an https address ending in "/"', test: /^https:\/\/[^/\s]+\/(\S*\/)?$/ },
  SHELL_WECHAT_APP_ID: WECHAT_ID,
  SHELL_WECHAT_MINI_PROGRAM_ID: WECHAT_ID,
  SHELL_STATISTICS_ANDROID_KEY: hexadecimal(24),

  SHELL_PUSH_ANDROID_KEY: digits(9),
  SHELL_PUSH_ANDROID_SECRET: hexadecimal(32),
  SHELL_PUSH_IOS_KEY: digits(9),
  SHELL_PUSH_IOS_SECRET: hexadecimal(32),
  SHELL_PUSH_HONOR_APP_ID: digits(9),
  SHELL_PUSH_HUAWEI_APP_ID: digits(9),
  SHELL_PUSH_OPPO_KEY: hexadecimal(32),
  SHELL_PUSH_OPPO_SECRET: hexadecimal(32),
  SHELL_PUSH_VIVO_KEY: hexadecimal(32),
  SHELL_PUSH_VIVO_APP_ID: digits(9),
  SHELL_PUSH_XIAOMI_ID: digits(19),
  SHELL_PUSH_XIAOMI_KEY: digits(13),

  SHELL_HARMONY_BUNDLE_NAME: {
    form: `a bundle name other than ${PACKAGE_NAME}`,
    test: new RegExp(`^(?!${PACKAGE_NAME}$)[a-z]\\w*(\\.\\w+)+$`),
  },
  SHELL_HARMONY_CERTIFICATE: FILE,
  SHELL_HARMONY_PROFILE: FILE,
  SHELL_HARMONY_KEY_STORE: FILE,
  SHELL_HARMONY_KEY_PASSWORD: SIGNING_PASSWORD,
  SHELL_HARMONY_STORE_PASSWORD: SIGNING_PASSWORD,
} satisfies Record<string, Setting>

export type ShellSettings = Record<keyof typeof SETTINGS, string>

/** Throws when a setting is missing or malformed; the error names every one of them and repeats no value. */
export function readSettings(environment: Record<string, string | undefined>): ShellSettings {
  const wrong = Object.entries<Setting>(SETTINGS)
    .filter(([name, { test }]) => !test.test(environment[name] ?? ''))
    .map(([name, { form }]) => `${name} ${environment[name] ? 'is malformed' : 'is missing'}: ${form}`)
  if (wrong.length) throw new Error(wrong.join('\n'))
  return environment as ShellSettings
}
