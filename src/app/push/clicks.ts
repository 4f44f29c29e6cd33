import { openChat, RELATION_TYPES } from '@/features/people/openChat'
import { translateText } from '@/i18n'
import { textOf } from '@/core/answer'
import { closePages } from '@/core/leaving'
import { LOADING_ROUTE } from '@/core/navigation'
import { routeOf } from '@/core/routes'
import { setAppBadge } from '@/platform/device'
import { pushService } from '@/platform/native/push'
import { currentRoute, onAnyPageShow, openPage, openPages, relaunch, switchTab } from '@/platform/pages'
import { buildPushPageUrl, pushUserId, resolveAliyunPushPayload, resolvePushTargetPage, type PushPayload } from './payload'

const isStarting = (): boolean => currentRoute() === LOADING_ROUTE

/** The user tapped a notification: opens the page it names, or the chat with the person it names. */
export function handleAliyunPushClickData(click: unknown): void {
  if (!click) return
  setAppBadge(0)
  pushService().clearBadge()
  const payload = resolveAliyunPushPayload(click)
  if (payload) setTimeout(() => onceStarted(() => navigateFromPushPayload(payload)), isStarting() ? 800 : 300)
}

/** A tap may have started the app. What it names then opens over the page that the launch leads to. */
function onceStarted(navigate: () => void): void {
  if (!isStarting()) return navigate()
  const stop = onAnyPageShow(() => {
    if (isStarting()) return
    stop()
    navigate()
  })
}

function navigateFromPushPayload(payload: PushPayload): void {
  if (resolvePushTargetPage(payload)) navigateToPushPage(buildPushPageUrl(payload))
  else navigateToChatFromPush(payload)
}

/** Only a fresh tab takes a query. */
function navigateToPushPage(url: string): void {
  const [path = '', query] = url.slice(1).split('?')
  if (!routeOf(path)?.isTabBar && openPage(url)) return
  void closePages(openPages(), () => (!query && switchTab(url)) || relaunch(url))
}

const navigateToChatFromPush = (payload: PushPayload): boolean =>
  openChat({
    conversationID: textOf(payload.conversationID) || undefined,
    userID: pushUserId(payload),
    name: textOf(payload.name) || translateText('用户'),
    avatar: textOf(payload.avatar),
    company: '',
    isStranger: true,
    relationType: RELATION_TYPES.STRANGER,
  })
