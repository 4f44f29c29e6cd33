import { validateSession } from '@/core/account'
import {
  hasLaunchEntryAction,
  isLaunchBootReady,
  markLaunchBootReady,
  runLaunchEntryAction,
  setLaunchEntryAction,
} from '@/core/bootGate'
import { entryPage, goHomeTab, HOME_PAGE, LOADING_ROUTE, LONG_CONVERSATION_PAGE, redirectToLogin } from '@/core/navigation'
import { isOnboardingDue } from '@/core/onboarding'
import { isLoggedIn, ownKey } from '@/core/session'
import { isIosDevice } from '@/platform/device'
import { currentRoute, launchOptions, onAnyPageShow, openLink, pageUrl, relaunch } from '@/platform/pages'
import { isBindingPhone } from '@/features/signIn/phoneBinding'
import { storage } from '@/platform/storage'
import { invitationIn, isForStrangers, isStarting, keepInvitation, openOnceSignedIn } from './links'
import { loadView } from './pageViews'

const WATCHDOG_MS = 20_000

/** Links to these open without a signed-in user. */
const OPEN_LINKS = [
  'packageAuth/register/register',
  'packageAuth/registerForm/registerForm',
  'pages/pay/index',
  'packageDetails/details/',
  'packageBenefactor/benefactor/',
  'pages/lumora/lumora',
  'pages/lumoraShare/lumoraShare',
  'packageSettings/pages/inviteCertify/inviteCertify',
  'packageSettings/pages/certifySuccess/certifySuccess',
  'packageActivity/pages/lotteryLanding/lotteryLanding',
  'packageSettings/pages/agreement/',
]

const launch = launchOptions()
const launchedByLink = launch.path !== '' && launch.path !== LOADING_ROUTE

/** What works behind the pages waits for the first of them, which it would hold up on a bad line. */
export const firstPage = new Promise<void>(resolve => void onAnyPageShow(({ route }) => route !== LOADING_ROUTE && resolve()))

async function workBehind(work: () => Promise<unknown>): Promise<void> {
  await firstPage
  if (isLoggedIn()) await work().catch(() => undefined)
}

export const signInToChat = (): Promise<void> => workBehind(async () => (await import('@/im/login')).ensureImLogin())

/** Tells of background tasks. */
export const openExecutionChannel = (): Promise<void> =>
  workBehind(async () => (await import('@/realtime/channels')).getExecutionSocket())

/** What was paid for and never came is asked for again. */
export const settlePayments = (): Promise<void> =>
  workBehind(async () => (await import('@/features/payments/settle')).settlePayments())

/** What was written before the app or the session ended goes out. */
export const sendUnsent = (): Promise<void> =>
  workBehind(async () => {
    if (storage.get('kept:unsentMessages')) await import('@/features/chats/outbox')
    if (storage.get(ownKey('unsentTags'))) void (await import('@/features/identity/userTags')).sendUserTags()
    if (storage.get('kept:unsavedPhotoSets')) (await import('@/features/companies/creditFile/photoSet')).sendUnsavedPhotos()
  })

const promptForCredit = (): Promise<void> =>
  workBehind(async () =>
    (await import('@/features/companies/creditFile/creditPrompt')).scheduleCreditVerifyPrompt('launch-logged-in'),
  )

/** Whether the app was launched by a link that shows its page without sign-in, or by one that only invites. */
const shouldSkipLoginRedirect = (): boolean =>
  (launch.path.includes('packageAuth/bindWechat') && isBindingPhone()) ||
  OPEN_LINKS.some(part => launch.path.includes(part)) ||
  (!!invitationIn(launch.query) && !launchedByLink)

/** Takes the user off the loading page: to the linked page or to where they enter. */
function ensureEntryPageShown(signedIn: boolean): void {
  if (!isStarting()) return
  if (!launchedByLink) keepInvitation(launch.query)
  const linked = launchedByLink && !(signedIn && isForStrangers(launch.path, launch.query))
  if (!linked || !openLink(pageUrl(launch.path, launch.query), { isOwn: launch.isOwn }))
    relaunch(signedIn ? entryPage() : HOME_PAGE)
  if (signedIn) void promptForCredit()
}

function redirectUnloggedAfterLaunch(): void {
  // The decision may have waited while the user signed in, or began to.
  if (isLoggedIn() || currentRoute().startsWith('packageAuth/')) return
  keepInvitation(launch.query)
  const isLink = launchedByLink && !launch.isOwn
  if (isIosDevice() && !isOnboardingDue() && !isLink) return void goHomeTab()
  redirectToLogin()
  if (isLink) openOnceSignedIn(pageUrl(launch.path, launch.query))
}

function decide(action: () => void): void {
  setLaunchEntryAction(action)
  markLaunchBootReady()
}

let checking = false

/** Decides, once per launch, where the user enters the app. Never rejects. */
export async function checkLoginOnLaunch({ isRetry = false } = {}): Promise<void> {
  if (!isRetry && (checking || (isLaunchBootReady() && !hasLaunchEntryAction()))) return
  checking = true
  const watchdog = setTimeout(() => {
    checking = false
    if (!isLaunchBootReady()) decide(() => ensureEntryPageShown(isLoggedIn()))
  }, WATCHDOG_MS)
  try {
    if (shouldSkipLoginRedirect() && !(isLoggedIn() && isForStrangers(launch.path, launch.query)))
      return decide(() => ensureEntryPageShown(false))
    if (!isLoggedIn()) return decide(redirectUnloggedAfterLaunch)
    // The page that most launches lead to loads beside the check.
    if (!launchedByLink) void loadView(LONG_CONVERSATION_PAGE.slice(1)).catch(() => undefined)
    if (!(await validateSession())) return decide(redirectUnloggedAfterLaunch)
    void signInToChat()
    decide(() => ensureEntryPageShown(true))
  } catch {
    decide(redirectUnloggedAfterLaunch)
  } finally {
    clearTimeout(watchdog)
    checking = false
  }
}

/** Runs what the launch decided but could not do yet, or decides again; `isRetry` does so even beside a check that hangs. */
export function retryLaunchBootIfNeeded({ isRetry = true } = {}): void {
  if (!isStarting()) {
    if (isLaunchBootReady()) runLaunchEntryAction()
  } else if (!isLaunchBootReady()) {
    void checkLoginOnLaunch({ isRetry })
  } else {
    if (!hasLaunchEntryAction()) decide(isLoggedIn() ? () => ensureEntryPageShown(true) : redirectUnloggedAfterLaunch)
    runLaunchEntryAction()
  }
}
