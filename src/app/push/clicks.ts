import { openChat, RELATION_TYPES } from '@/features/people/openChat'
import { translateText } from '@/i18n'
import { textOf } from '@/core/answer'
import { closePages } from '@/core/leaving'
import { setAppBadge } from '@/platform/device'
import { pushService } from '@/platform/native/push'
import { openPage, openPages, relaunch, switchTab } from '@/platform/pages'
import { isStarting, onceStarted } from '../links'
import { buildPushPageUrl, pushUserId, resolveAliyunPushPayload, resolvePushTargetPage, type PushPayload } from './payload'

/** The user tapped a notification: opens the page it names, or the chat with the person it names. */
export function handleAliyunPushClickData(click: unknown): void {
  if (!click) return
  setAppBadge(0)
  pushService().clearBadge()
  const payload = resolveAliyunPushPayload(click)
  if (payload) setTimeout(() => onceStarted(() => navigateFromPushPayload(payload)), isStarting() ? 800 : 300)
}

function navigateFromPushPayload(payload: PushPayload): void {
  if (resolvePushTargetPage(payload)) navigateToPushPage(buildPushPageUrl(payload))
  else navigateToChatFromPush(payload)
}

/** Only a fresh tab takes a query. */
function navigateToPushPage(url: string): void {
  if (openPage(url)) return
  void closePages(openPages(), () => (!url.includes('?') && switchTab(url)) || relaunch(url))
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
