import type { Fields } from '@/core/answer'
import type { LocalFile } from '@/platform/files'

/** Words of the chat service, by the names under which its SDK offers them. */
export type SdkTypes = Readonly<Record<(typeof TYPE_NAMES)[number], string>> & { readonly LOGIN_STATUS_LOGGEDIN: number }

export const TYPE_NAMES = [
  'CONV_C2C',
  'CONV_GROUP',
  'MSG_TEXT',
  'MSG_IMAGE',
  'MSG_AUDIO',
  'MSG_VIDEO',
  'MSG_FILE',
  'MSG_CUSTOM',
  'SNS_APPLICATION_AGREE_AND_ADD',
  'SNS_APPLICATION_DECLINE',
  'SNS_DELETE_TYPE_SINGLE',
  'SNS_DELETE_TYPE_BOTH',
  'NET_STATE_CONNECTED',
  'NET_STATE_CONNECTING',
  'NET_STATE_DISCONNECTED',
] as const

/** Not every version of the SDK knows the last two. */
export type SdkEvent =
  | 'SDK_READY'
  | 'SDK_NOT_READY'
  | 'MESSAGE_RECEIVED'
  | 'CONVERSATION_LIST_UPDATED'
  | 'NET_STATE_CHANGE'
  | 'FRIEND_LIST_UPDATED'
  | 'KICKED_OUT'
  | 'ERROR'
  | 'GROUP_PROFILE_UPDATED'
  | 'GROUP_MEMBER_LIST_UPDATED'
  | 'MESSAGE_REVOKED'
  | 'MESSAGE_MODIFIED'

export interface ImMessage {
  ID: string
  /** "C2C" or "GROUP" and the id of the other person or the group. */
  conversationID: string
  conversationType: string
  from: string
  to: string
  /** "out" when the user sent it, from whichever phone. */
  flow: 'in' | 'out'
  /** In seconds. */
  time: number
  type: string
  payload: Fields
  nick: string
  avatar: string
}

export interface ImConversation {
  conversationID: string
  type: string
  unreadCount: number
  /** `lastTime` is in seconds, and 0 when nothing was said. */
  lastMessage?: Pick<ImMessage, 'type' | 'payload'> & { lastTime: number }
  userProfile?: Fields
  groupProfile?: Fields
}

/** Names a message for good: what is sent again under the same name, also by a later run of the app, arrives once. Begins with the time. */
export const newMessageId = (): string => `${Date.now()}-${Math.random().toString(36).slice(2)}`

export interface MessageDraft {
  /** A `newMessageId`. */
  ID: string
  to: string
  conversationType: string
  payload: {
    text?: string
    file?: LocalFile | AudioFile
    /** The length of a voice message, in seconds. */
    duration?: number
    data?: string
    description?: string
    extension?: string
  }
}

export interface AudioFile {
  tempFilePath: string
  /** In milliseconds. */
  duration: number
  fileSize: number
}

/** `code` is 0; anything else rejects with a `code` and a `message`. */
export interface SdkAnswer<T = Fields> {
  code: number
  data: T
}

type Ask<Question, T = unknown> = (question: Question) => Promise<SdkAnswer<T>>
type Tell<T = unknown> = () => Promise<SdkAnswer<T>>
type Create = (draft: MessageDraft) => ImMessage

export interface SdkOperations {
  getConversationList: Tell<{ conversationList: ImConversation[] }>
  getConversation: Ask<string, { conversation: ImConversation }>
  /** Code 25001: there is no such conversation; 2500: it holds nothing. */
  deleteConversation: Ask<string>
  getMessageList: Ask<
    { conversationID: string; nextReqMessageID?: string; count?: number },
    { messageList: ImMessage[]; nextReqMessageID: string; isCompleted: boolean }
  >
  setMessageRead: Ask<{ conversationID: string }>
  getTotalUnreadMessageCount: () => Promise<unknown>
  revokeMessage: Ask<ImMessage>
  deleteMessage: Ask<ImMessage[]>

  getUserStatus: Ask<{ userIDList: string[] }>
  getUserProfile: Ask<{ userIDList: string[] }, Fields[]>
  getMyProfile: Tell
  updateMyProfile: Ask<Fields>

  addFriend: Ask<{ userID?: string; to?: string; remark?: string; source?: string; wording?: string }>
  getFriendList: Tell
  updateFriend: Ask<{ userID: string; remark: string }>
  deleteFriend: Ask<{ userIDList: string[]; type: string }>
  getFriendApplicationList: Tell
  handleFriendApplication: Ask<{ userID: string; action: string; remark: string }>

  addToBlackList: Ask<{ userIDList: string[] }>
  removeFromBlackList: Ask<{ userIDList: string[] }>
  getBlackList: Tell

  getGroupProfile: Ask<{ groupID: string; groupIDList?: string[] }>
  getGroupMemberList: Ask<{ groupID: string; count?: number; offset?: number }, { memberList: Fields[] }>
  updateGroupProfile: Ask<{ groupID: string; name?: string; avatar?: string }>
  quitGroup: Ask<string>
  dismissGroup: Ask<string>
}

/** One user's connection to the chat service. */
export interface ChatSdk extends SdkOperations {
  setLogLevel(level: number): void
  on(event: string, handler: (event: { data?: unknown }) => void): void
  off(event: string, handler: (event: { data?: unknown }) => void): void

  login(user: { userID: string; userSig: string }): Promise<SdkAnswer>
  logout(): Promise<SdkAnswer>
  getLoginStatus(): number

  createTextMessage: Create
  createImageMessage: Create
  createVideoMessage: Create
  createAudioMessage: Create
  createFileMessage: Create
  createCustomMessage: Create
  sendMessage(message: ImMessage): Promise<SdkAnswer<{ message: ImMessage }>>
}

export interface ChatSdkLibrary {
  create(options: { SDKAppID: number }): ChatSdk
  TYPES: SdkTypes
  EVENT: Readonly<Partial<Record<SdkEvent, string>>>
}

/** The application id of the local server: the chat service has none of that number. */
export const LOCAL_APP_ID = 1
