/**
 * What the app needs of the phone's shell, which puts an object with these members into `globalThis.phoneShell` before the
 * app's scripts run. It also has to
 * - serve the built app under one https address: without that there is no microphone, no clipboard and no storage;
 * - have the server allow the origin of that address, as README.md says;
 * - start the app for a link by putting what follows the link's "#" behind its own address, and hand on later ones by `onLink`;
 * - run `history.back()` for the phone's back key and gesture, and allow the page microphone, camera and clipboard;
 * - let the web view keep data (off by default on Android), and play films in the page (off by default on iPhones);
 * - tell an Android web view whether there is a network, or the app takes itself for online;
 * - set `--safe-area-inset-top` and `-bottom` on the document's root where the web view gives 0 for them (Android before 140);
 * - on Android, ask what the manifest holds as `privacyPrompt`, and load the app after the yes alone.
 *
 * Whoever changes their mind makes a promise reject with an `AbortError`, whoever withholds a permission with a
 * `NotAllowedError`, as in a browser. Every other rejection is a failure, of which the user is told.
 *
 * The app does without a member that is missing, or says that the service failed. Members are called without `this`.
 */
export interface PhoneShell {
  deviceInfo: () => DeviceInfo
  /** Called at a back press with no page left to close. */
  leaveApp: () => void
  /** Once, at the start: hears every link into the app that is opened while it runs, as the whole address. */
  onLink: (listener: (address: string) => void) => void
  /** Once, at the start: hears how many pixels the keyboard covers; 0 once it is closed. */
  onKeyboardHeight: (listener: (height: number) => void) => void
  vibrate: (milliseconds: number) => void
  /** The number on the app's icon; 0 removes it. */
  setBadge: (count: number) => void
  /** The phone's settings of this app, for a permission that was withheld before. */
  openAppSettings: () => Promise<void>
  /**
   * Opens an address of any kind outside the app: a web page, the store ("market://…", "itms-apps://…"), another app by its own
   * scheme or, on Android, by its package name.
   */
  openOutside: (address: string) => Promise<void>

  /** Like a browser's, but its headers are those of the request that opens it. Sends and brings texts and `ArrayBuffer`s. */
  openSocket: (url: string, headers: Record<string, string>) => PhoneSocket
  /** Fetches what the browser may not, for a server need not allow the app's origin. No cookies, no session. */
  download: (address: string, signal?: AbortSignal) => Promise<{ statusCode: number; data: unknown }>
  /** A page of the web that may refuse to stand in a frame. */
  webView: (address: string, options: WebViewOptions) => PhoneWebView

  /** The camera, the album or the phone's files. */
  chooseFiles: (options: ChooserOptions) => Promise<File[]>
  saveToAlbum: (content: Blob, kind: 'image' | 'video') => Promise<void>
  /** Opens it in the phone's own viewer, or in an app that the user chooses. */
  openDocument: (content: Blob, name: string) => Promise<void>
  /** Sends a file to an app that the user chooses. */
  shareFile: (content: Blob, name: string) => Promise<void>
  /** The phone's own scanner; answers what the code says. */
  scanCode: () => Promise<string>

  shareToWechat: (page: SharedPage, place: WechatPlace) => Promise<unknown>
  /** The sheet with all apps of the phone that take a link. */
  shareInSystem: (page: SharedPage) => Promise<unknown>
  signIn: SignInService
  payments: PaymentService
  adIds: AdIdService

  'Aliyun-Push': PushPlugin
  /** Android only. */
  'Aliyun-Push-NotificationChannel': ChannelPlugin
  'Aliyun-ThirdPush': MakerPlugin
}

export interface DeviceInfo {
  deviceBrand: string
  deviceModel: string
  /** "ios", "android", "harmony" or "web". */
  platform: string
  system: string
  osName: string
  osVersion: string
}

type PhoneSocket = Pick<
  WebSocket,
  'binaryType' | 'readyState' | 'bufferedAmount' | 'onopen' | 'onmessage' | 'onclose' | 'send' | 'close'
>

/** The shell keeps it where its element stands, in the size that the app gives that, and ends it with it. */
export interface PhoneWebView {
  element: HTMLElement
  /** Runs a script in the page that it shows. */
  run: (script: string) => void
  reload: () => void
}

export interface WebViewOptions {
  /** Tells the address of the page that stands there now, wherever the one that was opened has led. */
  onLoad: (address: string) => void
  onError: () => void
  /** What the page posts to its parent window; only from pages of the address that was opened. */
  onMessage: (message: unknown) => void
  /** What of the phone the page may use, as in a frame: "microphone; camera". */
  allow?: string
}

export interface ChooserOptions {
  /** What the chooser offers; any file without it. */
  kinds?: readonly ('image' | 'video')[]
  /** Endings that the chooser offers instead, as in ".pdf,.doc". People can get around it. */
  filter?: string
  max?: number
  /** Only the camera, only the album, or the user's choice. */
  sources?: readonly ('album' | 'camera')[]
  /** The chooser's heading, and the longest recording, where it is not the browser's own. */
  title?: string
  maxSeconds?: number
}

/** A web page as others see it before they open it. */
export interface SharedPage {
  href: string
  title: string
  summary: string
  imageUrl: string
}

/** One chat, or all that the user's friends can see. */
export type WechatPlace = 'friend' | 'moments'

export interface SignInService {
  /** An authorisation code and nothing about the user. */
  wechat(): Promise<{ code?: string }>
  apple(): Promise<{ appleInfo?: AppleInfo }>
  /** Apps go by their package name on Android, by their URL scheme on iOS. */
  isInstalled(app: string): Promise<boolean>
}

/** What Apple tells of the user; some of it only the first time. */
export interface AppleInfo {
  identityToken?: string
  authorizationCode?: string
  user?: string
  email?: string
  fullName?: unknown
  state?: string
  realUserStatus?: unknown
  scope?: string
}

export interface PaymentService {
  /** Resolves when the user has paid. The answer may come late, or never when the app was closed meanwhile. */
  payWithWechat(order: WechatOrder): Promise<unknown>
  /** The stores that sell through the phone; Apple's is "appleiap". */
  channels(): Promise<AppleChannel[]>
}

/** What WeChat asks for to show a prepared payment. */
export type WechatOrder = Record<string, string>

/** Purchases through Apple. They are the user's once the app has finished them, and come back until then. */
export interface AppleChannel {
  id: string
  /** Rejects for a product that the store does not offer. */
  requestProduct(productIds: string[]): Promise<unknown>
  /** Leaves the transaction unfinished. Apple may drop the `username`. */
  buy(purchase: { productid: string; username: string; manualFinishTransaction: true }): Promise<AppleTransaction>
  /** What was bought and not finished, in this run of the app or an earlier one. */
  unfinishedTransactions(): Promise<AppleTransaction[]>
  /** Takes the transaction as it came, or its `transactionIdentifier` alone. */
  finishTransaction(transaction: AppleTransaction): Promise<unknown>
}

/**
 * What Apple tells of a purchase, under names that differ between versions of the shell, but for the `productid` and the
 * `username` that it was bought with.
 */
export type AppleTransaction = Record<string, unknown>

/** The ids by which advertisers know the phone. `oaid` is Android's, all else an iPhone's. */
export interface AdIdService {
  oaid(): Promise<{ oaid?: string }>
  advertisingIdentifier(): Promise<string>
  identifierForVendor(): Promise<string>
  /** 0: not decided yet, 3: allowed. */
  trackingAuthorizationStatus(): Promise<number>
  /** Shows the system's question. */
  requestTrackingAuthorization(): Promise<number>
}

type Callback = (answer: unknown) => void

export interface PushPlugin {
  /** Some versions return the answer, others call back; it holds the id as `deviceId`. */
  getDeviceId?(answer?: Callback): unknown

  // Android
  /** "registerPush" with the code "success" tells that the phone is known, "onNotificationOpened" brings what a tapped one holds. */
  registerPush?(onEvent: (event: { event?: string; code?: string; data?: unknown }) => void): void
  setBadgeNum?(options: { badge: number }): void
  setLogLevel?(options: { level: 'debug' }): void
  registerLog?(onLine: Callback): void

  // iOS
  turnOnDebug?(): void
  setNotificationCallback?(onReceived: Callback): void
  setNotificationResponseCallback?(onTap: (response?: { data?: unknown }) => void): void
  setMessageCallback?(onMessage: Callback): void
  showNoticeWhenForeground?(options: { enable: boolean }): void
  requestNotificationAuthorization?(answer: Callback): void
  registerAPNS?(answer: Callback): void
}

interface ChannelPlugin {
  createChannel?(channel: { id: string; name: string; desc: string; importance: number }): void
}

/** Carries the taps on notifications that came through the phone maker's own service. */
interface MakerPlugin {
  registerThirdPush?(onTap: Callback): void
}

const shell = () => (globalThis as { phoneShell?: Partial<PhoneShell> }).phoneShell

/** Undefined in a browser and where the shell lacks it. */
export const shellPlugin = <Name extends keyof PhoneShell>(name: Name): Partial<PhoneShell>[Name] => shell()?.[name]

/** What a browser plays by `standIn`. A phone that lacks it throws, without a word: each page has its own for a failure. */
export function shellService<Name extends keyof PhoneShell>(name: Name, standIn: PhoneShell[Name]): PhoneShell[Name] {
  const service = shell() ? shellPlugin(name) : standIn
  if (!service) throw new Error()
  return service as PhoneShell[Name]
}

export function appHost(): 'app' | 'miniProgram' | 'web' {
  if (shell()) return 'app'
  return /miniProgram/i.test(navigator.userAgent) ? 'miniProgram' : 'web'
}

interface PlatformError {
  name?: unknown
  code?: unknown
  errCode?: unknown
  err_code?: unknown
  errMsg?: unknown
  msg?: unknown
  message?: unknown
}

/** Some services behind the shell have numbers and words of their own for a user who changes their mind. */
export function isRefusedByUser(error: unknown): boolean {
  const { name, code, errCode, err_code, errMsg, msg, message } = (error ?? {}) as PlatformError
  const number = String(code ?? errCode ?? err_code)
  return (
    name === 'AbortError' ||
    ['-2', '1001'].includes(number) ||
    /cancel|取消|(auth|user)\s*deny/i.test(String(errMsg || msg || message))
  )
}

/** Makes the user's no an answer; every other failure goes on. */
export const orCancelled = (error: unknown): 'cancelled' => {
  if (isRefusedByUser(error)) return 'cancelled'
  throw error
}
