import TencentCloudChat, { type ChatSDK, type Message } from '@tencentcloud/chat'
import TIMUploadPlugin from 'tim-upload-plugin'
import { rowsOf } from '@/core/answer'
import { readLocalFile } from '@/platform/files'
import type { ChatSdk, ChatSdkLibrary, ImMessage, MessageDraft, SdkOperations, SdkTypes } from './sdk'

const { EVENT, TYPES } = TencentCloudChat

const READY = 2
const NOT_READY = 0
const MEMBERS_AT_ONCE = 100
/** The SDK tells of changes in a group by a message of its own kind. */
const GROUP_CHANGED = 'groupChanged'
const sourceOf = (event: string) => (event === GROUP_CHANGED ? EVENT.MESSAGE_RECEIVED : event)

/** The service has a conversation of its own, in which it tells of groups and nobody can be written to. */
const isWithSomebody = ({ conversationID }: { conversationID?: string }) => conversationID !== TYPES.CONV_SYSTEM

/** What the SDK offers under the same names. */
const SAME = [
  'deleteConversation',
  'getMessageList',
  'setMessageRead',
  'revokeMessage',
  'deleteMessage',
  'getUserStatus',
  'getUserProfile',
  'getMyProfile',
  'updateMyProfile',
  'getFriendList',
  'updateFriend',
  'deleteFriend',
  'getFriendApplicationList',
  'updateGroupProfile',
  'quitGroup',
  'dismissGroup',
] as const satisfies (keyof SdkOperations & keyof ChatSDK)[]

type Creator = Extract<keyof ChatSDK, `create${string}Message`>
type Handler = Parameters<ChatSdk['on']>[1]

/** The SDK takes files of the browser, and reads a voice message's length from its file. */
async function payloadOf({ file, ...words }: MessageDraft['payload']): Promise<object> {
  if (!file) return words
  const path = 'path' in file ? file.path : file.tempFilePath
  const content = await readLocalFile(path)
  if (!content) throw new Error('文件不存在')
  const given = new File([content], path.split('/').at(-1)!, { type: content.type })
  return { file: 'duration' in file ? Object.assign(given, { duration: file.duration }) : given }
}

function connect(chat: ChatSDK): ChatSdk {
  const since = Date.now()
  /** The SDK's own message for one that was made here, from its first sending on, by the name that it has here. */
  const made = new Map<string, Message>()
  const creators = new WeakMap<ImMessage, Creator>()
  const followers = new Map<Handler, Handler>()

  const create =
    (creator: Creator) =>
    (draft: MessageDraft): ImMessage => {
      const message = { ...draft, flow: 'out', conversationID: draft.conversationType + draft.to } as unknown as ImMessage
      creators.set(message, creator)
      return message
    }

  /** An earlier connection may have sent it and not heard the answer. */
  async function findArrived({ ID, conversationID }: ImMessage): Promise<Message | undefined> {
    if (Number.parseInt(ID, 10) >= since) return undefined
    const { data } = await chat.getMessageList({ conversationID })
    return data.messageList.find(({ cloudCustomData }: Message) => cloudCustomData === ID)
  }

  async function send(message: ImMessage) {
    const { ID, to, conversationType, payload } = message
    const known = made.get(ID)
    if (known) return chat.resendMessage(known)
    const arrived = await findArrived(message)
    if (arrived) return { code: 0, data: { message: arrived } }
    const options = { to, conversationType, payload: await payloadOf(payload), cloudCustomData: ID }
    const own = await (chat[creators.get(message)!] as (question: object) => Message | Promise<Message>)(options)
    made.set(ID, own)
    return chat.sendMessage(own)
  }

  const same = SAME.map(name => [name, (question?: unknown) => (chat[name] as (question: unknown) => unknown)(question)])

  return {
    ...(Object.fromEntries(same) as Pick<ChatSdk, (typeof SAME)[number]>),
    setLogLevel: level => chat.setLogLevel(level),
    on(event, handler) {
      const follow: Handler = ({ data }) => {
        if (event !== GROUP_CHANGED) return handler({ data: Array.isArray(data) ? data.filter(isWithSomebody) : data })
        for (const { type, to } of rowsOf(data)) if (type === TYPES.MSG_GRP_TIP) handler({ data: { groupID: to } })
      }
      followers.set(handler, follow)
      chat.on(sourceOf(event), follow)
    },
    off: (event, handler) => chat.off(sourceOf(event), followers.get(handler)!),
    login: user => chat.login(user),
    logout: async () => ({ code: 0, data: (await chat.logout()) ?? {} }),
    getLoginStatus: () => (chat.isReady() ? READY : NOT_READY),
    getTotalUnreadMessageCount: async () => chat.getTotalUnreadMessageCount(),

    createTextMessage: create('createTextMessage'),
    createImageMessage: create('createImageMessage'),
    createVideoMessage: create('createVideoMessage'),
    createAudioMessage: create('createAudioMessage'),
    createFileMessage: create('createFileMessage'),
    createCustomMessage: create('createCustomMessage'),
    sendMessage: send,

    async getConversationList() {
      const { code, data } = await chat.getConversationList()
      return { code, data: { conversationList: data.conversationList.filter(isWithSomebody) } }
    },
    getConversation: conversationID => chat.getConversationProfile(conversationID),
    addFriend: ({ userID = '', to = userID, remark, wording }) =>
      chat.addFriend({ to, remark, wording, source: 'AddSource_Type_Web' }),
    handleFriendApplication: ({ userID, action, remark }) =>
      action === SDK_TYPES.SNS_APPLICATION_DECLINE
        ? chat.refuseFriendApplication({ userID })
        : chat.acceptFriendApplication({ userID, remark, type: TYPES.SNS_APPLICATION_AGREE_AND_ADD }),
    addToBlackList: question => chat.addToBlacklist(question),
    removeFromBlackList: question => chat.removeFromBlacklist(question),
    async getBlackList() {
      const { code, data } = await chat.getBlacklist()
      return { code, data: data.map((userID: string) => ({ userID })) }
    },
    getGroupProfile: ({ groupID }) => chat.getGroupProfile({ groupID }),
    getGroupMemberList: ({ groupID, count = MEMBERS_AT_ONCE, offset = 0 }) =>
      chat.getGroupMemberList({ groupID, count: Math.min(count, MEMBERS_AT_ONCE), offset }),
  }
}

const SDK_TYPES = {
  ...(TYPES as unknown as SdkTypes),
  SNS_APPLICATION_DECLINE: 'decline',
  LOGIN_STATUS_LOGGEDIN: READY,
}

/** The chat service's SDK for browsers, as the app speaks with it. */
export const WebChatSdk: ChatSdkLibrary = {
  create({ SDKAppID }) {
    const chat = TencentCloudChat.create({ SDKAppID })
    chat.registerPlugin({ 'tim-upload-plugin': TIMUploadPlugin })
    return connect(chat)
  },
  TYPES: SDK_TYPES,
  EVENT: { ...EVENT, GROUP_PROFILE_UPDATED: GROUP_CHANGED },
}
