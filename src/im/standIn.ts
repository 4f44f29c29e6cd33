import { dataOf, fieldsOf, numberOf, parseJson, textOf, type Fields } from '@/core/answer'
import { apiBaseUrl, wsBaseUrl } from '@/core/config'
import { readLocalFile } from '@/platform/files'
import { sendHttp } from '@/platform/http'
import { openSocket, type Socket } from '@/platform/socket'
import {
  TYPE_NAMES,
  type ChatSdk,
  type ChatSdkLibrary,
  type ImMessage,
  type MessageDraft,
  type SdkAnswer,
  type SdkEvent,
  type SdkOperations,
  type SdkTypes,
} from './sdk'

/** The calls that the local server answers. */
const OPERATIONS = [
  'getConversationList',
  'getConversation',
  'deleteConversation',
  'getMessageList',
  'setMessageRead',
  'getTotalUnreadMessageCount',
  'revokeMessage',
  'deleteMessage',
  'getUserStatus',
  'getUserProfile',
  'getMyProfile',
  'updateMyProfile',
  'addFriend',
  'getFriendList',
  'updateFriend',
  'deleteFriend',
  'getFriendApplicationList',
  'handleFriendApplication',
  'addToBlackList',
  'removeFromBlackList',
  'getBlackList',
  'getGroupProfile',
  'getGroupMemberList',
  'updateGroupProfile',
  'quitGroup',
  'dismissGroup',
] as const satisfies (keyof SdkOperations)[]

const LOGGED_IN = 2
const LOGGED_OUT = 0
const PATIENCE_MS = 15_000
const NETWORK_FAILURE = 2800

const TYPES: SdkTypes = {
  ...(Object.fromEntries(TYPE_NAMES.map(name => [name, name])) as Record<(typeof TYPE_NAMES)[number], string>),
  CONV_C2C: 'C2C',
  CONV_GROUP: 'GROUP',
  MSG_TEXT: 'TIMTextElem',
  MSG_IMAGE: 'TIMImageElem',
  MSG_AUDIO: 'TIMSoundElem',
  MSG_VIDEO: 'TIMVideoFileElem',
  MSG_FILE: 'TIMFileElem',
  MSG_CUSTOM: 'TIMCustomElem',
  LOGIN_STATUS_LOGGEDIN: LOGGED_IN,
}

const EVENTS: SdkEvent[] = [
  'SDK_READY',
  'SDK_NOT_READY',
  'MESSAGE_RECEIVED',
  'CONVERSATION_LIST_UPDATED',
  'NET_STATE_CHANGE',
  'FRIEND_LIST_UPDATED',
  'KICKED_OUT',
  'ERROR',
  'GROUP_PROFILE_UPDATED',
  'GROUP_MEMBER_LIST_UPDATED',
  'MESSAGE_REVOKED',
  'MESSAGE_MODIFIED',
]

class SdkError extends Error {
  constructor(
    readonly code: number,
    message: string,
  ) {
    super(message)
  }
}

const noConnection = () => new SdkError(NETWORK_FAILURE, '网络异常，请检查网络连接')

/** Puts a file of this phone where the other side can fetch it. */
async function upload(path: string): Promise<string> {
  const content = await readLocalFile(path)
  if (!content) throw new SdkError(2002, '文件不存在')
  const form = new FormData()
  form.append('file', content, path.split('/').at(-1))
  const answer = await sendHttp({ url: `${apiBaseUrl}/client/storage/webUpload`, method: 'POST', data: form }).catch(() => {
    throw noConnection()
  })
  const url = textOf(dataOf(answer.data).url)
  if (!url) throw new SdkError(2002, '文件上传失败')
  return url
}

/** The payload as the other side gets it, with the file under `url`. */
const PAYLOADS: Record<string, (payload: MessageDraft['payload'], url: string) => Fields> = {
  MSG_TEXT: ({ text }) => ({ text }),
  MSG_CUSTOM: ({ data = '', description = '', extension = '' }) => ({ data, description, extension }),
  MSG_IMAGE: (_, url) => ({ imageInfoArray: [{ url }] }),
  MSG_VIDEO: (_, url) => ({ videoUrl: url }),
  MSG_AUDIO: ({ file, duration }, url) => ({ url, second: duration, size: numberOf(fieldsOf(file).fileSize) }),
  MSG_FILE: ({ file }, url) => ({
    fileUrl: url,
    fileName: textOf(fieldsOf(file).name),
    fileSize: numberOf(fieldsOf(file).size),
  }),
}

type Handler = Parameters<ChatSdk['on']>[1]

/** What a message holds when it is sent, with its file where the other side can fetch it. */
const drafts = new WeakMap<ImMessage, () => Promise<Fields>>()

/** Plays the chat service's SDK together with the local server, over one socket for each sign-in. */
class StandIn {
  private socket?: Socket
  private status = LOGGED_OUT
  private userID = ''
  /** How far the user has heard what came in. */
  private heard?: number
  private readonly calls = new Map<number, (answer: Fields | undefined) => void>()
  private calledLast = 0
  private readonly handlers = new Map<string, Set<Handler>>()

  setLogLevel = (): void => undefined
  getLoginStatus = (): number => this.status
  on = (event: string, handler: Handler): void =>
    void this.handlers.set(event, (this.handlers.get(event) ?? new Set()).add(handler))
  off = (event: string, handler: Handler): void => void this.handlers.get(event)?.delete(handler)

  private emit(event: SdkEvent, data?: unknown): void {
    for (const handler of this.handlers.get(event) ?? []) handler({ data })
  }

  async login({ userID, userSig }: { userID: string; userSig: string }): Promise<SdkAnswer> {
    this.hangUp()
    await new Promise<void>((resolve, reject) => {
      const socket: Socket = openSocket({
        url: `${wsBaseUrl}/ws/im`,
        timeout: PATIENCE_MS,
        onOpen: resolve,
        onMessage: text => this.socket === socket && this.receive(fieldsOf(parseJson(String(text)))),
        onClose: () => {
          reject(noConnection())
          if (this.socket === socket) this.breakOff()
        },
      })
      this.socket = socket
    })
    const answer = await this.call('login', { userID, userSig, heard: this.heard })
    this.userID = userID
    this.status = LOGGED_IN
    this.emit('SDK_READY')
    this.emit('NET_STATE_CHANGE', { state: TYPES.NET_STATE_CONNECTED })
    return answer
  }

  async logout(): Promise<SdkAnswer> {
    this.hangUp()
    return { code: 0, data: {} }
  }

  /** Ends the connection without a word to the app. */
  private hangUp(): void {
    const { socket } = this
    this.socket = undefined
    this.status = LOGGED_OUT
    socket?.close()
    for (const answer of this.calls.values()) answer(undefined)
  }

  private breakOff(): void {
    const wasIn = this.status === LOGGED_IN
    this.hangUp()
    if (!wasIn) return
    this.emit('NET_STATE_CHANGE', { state: TYPES.NET_STATE_DISCONNECTED })
    this.emit('SDK_NOT_READY')
  }

  private receive({ answer, event, heard, ...rest }: Fields): void {
    if (heard !== undefined) this.heard = Number(heard)
    if (answer) return this.calls.get(Number(answer))?.(rest)
    if (event === 'KICKED_OUT') this.hangUp()
    this.emit(event as SdkEvent, rest.data)
  }

  call(operation: string, question?: unknown): Promise<SdkAnswer> {
    const call = ++this.calledLast
    return new Promise((resolve, reject) => {
      const end = (answer?: Fields) => {
        clearTimeout(timer)
        this.calls.delete(call)
        if (!answer) reject(noConnection())
        else if (answer.code) reject(new SdkError(Number(answer.code), textOf(answer.message)))
        else resolve({ code: 0, data: answer.data as Fields })
      }
      const timer = setTimeout(end, PATIENCE_MS)
      this.calls.set(call, end)
      if (!this.socket?.send(JSON.stringify({ call, operation, question }))) end()
    })
  }

  /** A message can be shown at once; what it holds reaches the server when it is sent. */
  private create(type: keyof typeof PAYLOADS, { ID, to, conversationType, payload }: MessageDraft): ImMessage {
    const { file } = payload
    const path = file && ('path' in file ? file.path : file.tempFilePath)
    const message: ImMessage = {
      ID,
      conversationID: conversationType + to,
      conversationType,
      from: this.userID,
      to,
      flow: 'out',
      time: Math.floor(Date.now() / 1000),
      type: TYPES[type as keyof SdkTypes] as string,
      payload: PAYLOADS[type]!(payload, path ?? ''),
      nick: '',
      avatar: '',
    }
    drafts.set(message, async () => (path ? PAYLOADS[type]!(payload, await upload(path)) : message.payload))
    return message
  }

  createTextMessage = (draft: MessageDraft): ImMessage => this.create('MSG_TEXT', draft)
  createImageMessage = (draft: MessageDraft): ImMessage => this.create('MSG_IMAGE', draft)
  createVideoMessage = (draft: MessageDraft): ImMessage => this.create('MSG_VIDEO', draft)
  createAudioMessage = (draft: MessageDraft): ImMessage => this.create('MSG_AUDIO', draft)
  createFileMessage = (draft: MessageDraft): ImMessage => this.create('MSG_FILE', draft)
  createCustomMessage = (draft: MessageDraft): ImMessage => this.create('MSG_CUSTOM', draft)

  async sendMessage(message: ImMessage): Promise<SdkAnswer> {
    const payload = await drafts.get(message)?.()
    return this.call('sendMessage', { ...message, payload: payload ?? message.payload })
  }
}

export const ChatSdkStandIn: ChatSdkLibrary = {
  create() {
    const sdk = new StandIn()
    const operations = OPERATIONS.map(name => [name, (question?: unknown) => sdk.call(name, question)])
    return Object.assign(sdk, Object.fromEntries(operations)) as unknown as ChatSdk
  },
  TYPES,
  EVENT: Object.fromEntries(EVENTS.map(name => [name, name])),
}
