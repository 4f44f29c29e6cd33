import { analyticsTracker } from '@/core/analytics'
import { appEvents } from '@/core/events'
import { startHeartbeat, stopHeartbeat } from '@/core/heartbeat'
import { LOADING_ROUTE, LONG_CONVERSATION_PAGE } from '@/core/navigation'
import { clearGlobalNotices } from '@/core/notices'
import { ownImUserId } from '@/core/ownIds'
import { isLoggedIn } from '@/core/session'
import { followOtherWindows, onOtherUser, onSessionStart } from '@/core/sessionLife'
import { runPendingCreditVerifyPrompt } from '@/features/companies/creditFile/promptRequest'
import { endNotifications } from '@/features/signIn/endNotifications'
import { retryAliyunNativePushInitIfNeeded, scheduleAliyunNativePushInit } from './push/registration'
import { appState, isAppInFront, restartApp } from '@/platform/app'
import { deviceInfo, onNetworkChange } from '@/platform/device'
import { removeLocalFiles } from '@/platform/files/local'
import { shellPlugin } from '@/platform/native/shell'
import { onAnyPageShow } from '@/platform/pages'
import { pause } from '@/platform/pause'
import { storage } from '@/platform/storage'
import { openArrivedLink } from './links'
import { loadMore, loadView } from './pageViews'
import {
  checkLoginOnLaunch,
  openExecutionChannel,
  retryLaunchBootIfNeeded,
  sendUnsent,
  settlePayments,
  signInToChat,
} from './launch'

const FOREGROUND_EVENT_SPACING_MS = 30_000
/** A chosen file can still be sent so long after. */
const LOCAL_FILES_KEPT_MS = 3 * 24 * 3_600_000

/** Each step stands alone: one that fails does not keep the next from running. */
function runSteps(...steps: (() => unknown)[]): void {
  for (const step of steps) {
    try {
      void Promise.resolve(step()).catch(() => undefined)
    } catch {
      // The steps that matter tell the user themselves.
    }
  }
}

/** Sign-in sends the brand with the push binding; both records survive a sign-out. */
function initDeviceInfo(): void {
  const info = deviceInfo()
  storage.set('deviceInfo', { ...info, brand: info.deviceBrand, model: info.deviceModel })
  storage.set('deviceBrand', info.deviceBrand)
}

/** A window in the back would end the chats of the one in front. */
const enterChats = (): unknown => isAppInFront() && signInToChat()

/** Whoever was signed in to the chat service comes back to it. */
const checkIMStatusOnResume = (): unknown => ownImUserId() && signInToChat()

let lastForegroundEvent = -Infinity

function trackForeground(): void {
  if (Date.now() - lastForegroundEvent < FOREGROUND_EVENT_SPACING_MS) return
  lastForegroundEvent = Date.now()
  analyticsTracker.track('client_foregrounded', {}, { pagePath: '' })
}

const onShow = (): void =>
  runSteps(
    // First, so that at the launch it is one request with the check of the session.
    startHeartbeat,
    trackForeground,
    retryAliyunNativePushInitIfNeeded,
    checkIMStatusOnResume,
    endNotifications,
    sendUnsent,
    settlePayments,
    openExecutionChannel,
    () => retryLaunchBootIfNeeded({ isRetry: false }),
    runPendingCreditVerifyPrompt,
  )

const onHide = (): void => runSteps(() => analyticsTracker.flush(), stopHeartbeat, clearGlobalNotices)

const onNetworkRecovered = (): void =>
  runSteps(
    () => analyticsTracker.flush(),
    () => retryLaunchBootIfNeeded(),
    checkIMStatusOnResume,
    endNotifications,
    settlePayments,
    openExecutionChannel,
  )

/** Nothing of it shall hold up the page that is just being drawn. */
async function loadMoreSoon(): Promise<void> {
  await pause(300)
  // A sign-in leads to the main page.
  await loadMore()
    .then(() => loadView(LONG_CONVERSATION_PAGE.slice(1)))
    .catch(() => undefined)
}

/** Carries the app from its launch through every change between front and background. */
export function launchApp(): void {
  runSteps(
    () => analyticsTracker.init(),
    scheduleAliyunNativePushInit,
    () => shellPlugin('onLink')?.(openArrivedLink),
    initDeviceInfo,
    () => removeLocalFiles(isLoggedIn() ? LOCAL_FILES_KEPT_MS : 0),
    () => onOtherUser(() => void removeLocalFiles()),
    () => followOtherWindows(restartApp),
    () => checkLoginOnLaunch(),
    () => onAnyPageShow(({ route }) => void (route === LOADING_ROUTE || loadMoreSoon())),
    () => onNetworkChange(online => online && onNetworkRecovered()),
    () => onSessionStart(() => runSteps(enterChats, openExecutionChannel, sendUnsent, settlePayments)),
    // A membership may have waited for its holder.
    () => appEvents.on('identityChange', settlePayments),
    () => appEvents.on('appLaunchBootRetry', () => retryLaunchBootIfNeeded()),
    () => appState.on('show', onShow),
    () => appState.on('hide', onHide),
  )
}
