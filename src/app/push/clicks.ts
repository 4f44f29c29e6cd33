/*
 * Turns a tap on a notification into navigation. The badges are cleared first, even when the click
 * holds no usable payload; the payload is then resolved and, after a short delay, leads to a page
 * or else to a chat.
 */
import { openChatOfSender } from '@/features/people/openChat'
import { translateText } from '@/i18n'
import { textOf } from '@/core/answer'
import { setAppBadge } from '@/platform/device'
import { pushService } from '@/platform/native/push'
import { isStarting, onceStarted, openFromOutside } from '../links'
import { buildPushPageUrl, pushUserId, resolveAliyunPushPayload, resolvePushTargetPage, type PushPayload } from './payload'

/** The user tapped a notification: opens the page it names, or the chat with the person it names. */
export function handleAliyunPushClickData(click: unknown): void {
  if (!click) return
  setAppBadge(0)
  pushService().clearBadge()
  const payload = resolveAliyunPushPayload(click)
  // Whether the app is still starting is asked twice: here for the delay, and by `onceStarted`
  // after it, which then waits for a page other than the loading one.
  if (payload) setTimeout(() => onceStarted(() => navigateFromPushPayload(payload)), isStarting() ? 800 : 300)
}

function navigateFromPushPayload(payload: PushPayload): void {
  // A payload that names both a page and a person opens the page.
  if (resolvePushTargetPage(payload)) openFromOutside(buildPushPageUrl(payload))
  else navigateToChatFromPush(payload)
}

const navigateToChatFromPush = (payload: PushPayload): boolean =>
  openChatOfSender({
    conversationID: textOf(payload.conversationID) || undefined,
    userID: pushUserId(payload),
    name: textOf(payload.name) || translateText('用户'),
    avatar: textOf(payload.avatar),
  })
