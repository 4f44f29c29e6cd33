import { APP_NAME, APP_VERSION } from '@/core/config'
import { OLDEST_WEB_VIEWS } from '../build/webViews'
import { ANDROID_FEATURES, ANDROID_PERMISSIONS, HARMONY_PERMISSIONS, IOS_USAGE_TEXTS } from './permissions'
import { privacyPrompt } from './privacyPrompt'
import { PACKAGE_NAME, type ShellSettings } from './settings'

/** How the shell starts the app and shows its window. The app itself decides which page opens first. */
export const APP_RUNTIME_CONFIG = {
  appname: APP_NAME,
  /** For the shell's own words where it does not speak the phone's language. */
  fallbackLocale: 'zh-Hans',
  darkmode: false,
  splashscreen: { alwaysShowBeforeRender: false, autoclose: true, waiting: true, delay: 0 },
  /** Pages draw under the status bar; below them the shell leaves room for the home bar, on white. */
  statusbar: { immersed: 'supportedDevice' },
  safearea: { background: '#ffffff', bottom: { offset: 'auto' } },
  /** What the web view has to allow and to be. */
  webView: { allowsInlineMediaPlayback: true, ios: 'WKWebview', minUserAgentVersion: `${OLDEST_WEB_VIEWS.chromium}.0` },
}

/** Parts of the shell that the app calls. */
const MODULES = ['VideoPlayer', 'Camera', 'Share', 'Payment', 'Barcode', 'OAuth', 'Record', 'Push']

/** All icons are drawn from this one, in pixels per side. */
const ICON = 'public/static/logo.png'

/** What a phone shell needs to build and start the app, for every platform. */
export function appManifest(settings: ShellSettings) {
  const wechat = { appid: settings.SHELL_WECHAT_APP_ID, UniversalLinks: settings.SHELL_UNIVERSAL_LINK }
  return {
    name: APP_NAME,
    appid: settings.SHELL_APP_ID,
    versionName: APP_VERSION,
    versionCode: 2211,
    description: '',
    runtime: APP_RUNTIME_CONFIG,
    modules: MODULES,
    services: {
      share: { weixin: wechat },
      payment: { weixin: wechat, appleiap: {} },
      oauth: { weixin: wechat, apple: {} },
      statistics: { android: { appkey: settings.SHELL_STATISTICS_ANDROID_KEY } },
      advertising: { id: settings.SHELL_ADVERTISING_ID },
    },
    plugins: {
      'Aliyun-Push': {
        '阿里云移动推送Android AppKey': settings.SHELL_PUSH_ANDROID_KEY,
        '阿里云移动推送Android AppSecret': settings.SHELL_PUSH_ANDROID_SECRET,
        '阿里云移动推送iOS AppKey': settings.SHELL_PUSH_IOS_KEY,
        '阿里云移动推送iOS AppSecret': settings.SHELL_PUSH_IOS_SECRET,
      },
      'Aliyun-ThirdPush': {
        'com.hihonor.push.app_id': settings.SHELL_PUSH_HONOR_APP_ID,
        'com.huawei.hms.client.appid': settings.SHELL_PUSH_HUAWEI_APP_ID,
        'com.oppo.push.key': settings.SHELL_PUSH_OPPO_KEY,
        'com.oppo.push.secret': settings.SHELL_PUSH_OPPO_SECRET,
        'com.vivo.push.api_key': settings.SHELL_PUSH_VIVO_KEY,
        'com.vivo.push.app_id': settings.SHELL_PUSH_VIVO_APP_ID,
        'com.xiaomi.push.id': settings.SHELL_PUSH_XIAOMI_ID,
        'com.xiaomi.push.key': settings.SHELL_PUSH_XIAOMI_KEY,
      },
    },
    platforms: { android: android(settings), ios: ios(settings), harmony: harmony(settings), miniProgram: miniProgram(settings) },
  }
}

const android = (settings: ShellSettings) => ({
  packageName: PACKAGE_NAME,
  minSdkVersion: 28,
  targetSdkVersion: 35,
  abiFilters: ['armeabi-v7a', 'arm64-v8a', 'x86'],
  permissions: ANDROID_PERMISSIONS,
  features: ANDROID_FEATURES,
  receivers: [{ name: 'androidx.work.impl.background.systemalarm.RescheduleReceiver', enabled: false, exported: false }],
  excludedModules: [{ group: 'com.google.error_prone', module: 'error_prone_annotations' }],
  icon: { source: ICON, sizes: [72, 96, 144, 192] },
  privacyPrompt: privacyPrompt(settings.VITE_WEB_ORIGIN),
})

const ios = (settings: ShellSettings) => ({
  bundleId: PACKAGE_NAME,
  deploymentTarget: OLDEST_WEB_VIEWS.ios,
  associatedDomains: [`applinks:${new URL(settings.SHELL_UNIVERSAL_LINK).host}`],
  /** Whether WeChat is installed may only be asked for schemes named here. */
  queriedSchemes: ['weixin', 'weixinULAPI'],
  debugSymbols: false,
  usageTexts: IOS_USAGE_TEXTS,
  /** Where the push plug-in reads its key. */
  infoPlist: {
    'aliyun:push:appKey': settings.SHELL_PUSH_IOS_KEY,
    'aliyun:push:appSecret': settings.SHELL_PUSH_IOS_SECRET,
  },
  icon: {
    source: ICON,
    store: 1024,
    ipad: { app: [76, 152], notification: [20, 40], pro: 167, settings: [29, 58], spotlight: [40, 80] },
    iphone: { app: [120, 180], notification: [40, 60], settings: [58, 87], spotlight: [80, 120] },
  },
})

const harmony = (settings: ShellSettings) => ({
  displayName: APP_NAME,
  packageName: PACKAGE_NAME,
  bundleName: settings.SHELL_HARMONY_BUNDLE_NAME,
  versionName: '1.2.8',
  versionCode: 128,
  permissions: HARMONY_PERMISSIONS,
  capabilities: ['video', 'audio'],
  modules: { payment: ['weixin'], share: { weixin: { appid: settings.SHELL_WECHAT_APP_ID } } },
  icon: { source: ICON, sizes: [48, 72, 144, 192] },
  splash: { image: ICON, background: '#ffffff' },
  signing: {
    default: {
      certificate: settings.SHELL_HARMONY_CERTIFICATE,
      profile: settings.SHELL_HARMONY_PROFILE,
      keyStore: settings.SHELL_HARMONY_KEY_STORE,
      keyAlias: 'quorvane',
      signAlg: 'SHA256withECDSA',
      keyPassword: settings.SHELL_HARMONY_KEY_PASSWORD,
      storePassword: settings.SHELL_HARMONY_STORE_PASSWORD,
    },
  },
})

const miniProgram = (settings: ShellSettings) => ({
  appid: settings.SHELL_WECHAT_MINI_PROGRAM_ID,
  urlCheck: false,
  lazyCodeLoading: 'requiredComponents',
  optimization: { subPackages: true },
})
