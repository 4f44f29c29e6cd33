import { createBus } from '@/platform/bus'
import type { Fields } from './answer'

/** What several pages or services follow. Each event belongs to the module that emits it. */
export interface AppEvents {
  /** The boot gate holds an entry action. */
  appLaunchBootReady: void
  /** The loading page could not leave; the launch decides again. */
  appLaunchBootRetry: void
  /** The server wants the user to choose an identity first. */
  needSelectIdentity: unknown
  /** Something was refused as if the session had run out. */
  sessionDoubted: void
  /** The user acts under another identity from now on; `currentIdentity` holds it. */
  identityChange: void
  /** The identity in use has another picture; its address. */
  avatarChanged: string
  /** News of a background task: the pushed record, with the push's number as `type` and the kind of the task as `kind`. */
  globalExecutionUpdate: Fields & { type: 15 | 17; kind: unknown }
  /** A phone was put behind the WeChat or Apple account of the signed-in user. */
  wechatBindingChanged: { bound: boolean }
  appleBindingChanged: { bound: boolean }
  /** The chat service is out of reach, or has signed the user out because they signed in elsewhere. */
  'im-disconnected': { reason: 'max_attempts' | 'error' | 'kicked_out'; timestamp: number; reconnectAttempts: number }
  /** One end of the time that the ledger of gold beans is to show, as "2026-03-05". */
  goldBeansDatePicked: { mode: string; date: string }
  /** The user has seen what came in a conversation. */
  'conversation-read': { conversationID: string }
  /** The last message of a conversation, as its row tells it; `time` in milliseconds. */
  'update-conversation-preview': {
    conversationID: string
    userID: string
    name: string
    avatar: string
    preview: string
    time: number
  }
  /** A group has a new announcement. Nothing tells of one yet. */
  'group-notification-updated': { groupID: string; notification: string }
  /** The user has deleted a conversation, or is no longer in it. */
  'im-conversation-removed': { conversationID?: string; userID?: string }
  'group-created': { groupID: string }
  /** Nothing is left of what was said. */
  'conversation-cleared': { conversationID: string }
  /** The user has published or withdrawn an offer of help, or a free post. */
  'help:updated': void
  'free:updated': void
  /** The user looks for work now, or hires. */
  talentRoleUpdated: void
  /** Whom the user wants to meet has changed. */
  socialPreferenceUpdated: void
  /** Whom the user wants in a role of a team; `members` are those whom the page could offer. */
  membersSelected: { role: string; ids: string[]; members: { id: string; name: string; avatar: string }[] }
  /** Unread one-to-one messages. */
  tabbarUnreadChange: unknown
}

export const appEvents = createBus<AppEvents>()
