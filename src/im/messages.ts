import * as imApi from '@/api/im'
import { fieldsOf, numberOf, rowsOf, textOf } from '@/core/answer'
import { globalNotices, removeGlobalNotice, type GlobalNoticeItem } from '@/core/notices'
import { isAppInFront } from '@/platform/app'
import type { LocalFile } from '@/platform/files'
import { ImConnection, NOT_INITIALISED } from './connection'
import { showNotices } from './notices'
import {
  newMessageId,
  type AudioFile,
  type ChatSdk,
  type ImConversation,
  type ImMessage,
  type MessageDraft,
  type SdkAnswer,
  type SdkTypes,
} from './sdk'

const NOTICE_SPACING_MS = 1000

const NOT_READY = 'IM SDK未就绪，请稍后重试'
const NOT_SIGNED_IN = '当前用户未登录或IM未就绪'
const SDK_NOT_READY = 'TIM SDK未就绪'

const REVOCABLE_MS = 120_000
const REVOKE_TOO_LATE = '消息发送时间超过2分钟，无法撤回'
const REVOKE_FAILURES: Readonly<Record<number, string>> = {
  20014: REVOKE_TOO_LATE,
  20015: '消息不存在或已被撤回',
  20016: '没有权限撤回该消息',
}

const codeOf = (error: unknown): number => numberOf(fieldsOf(error).code)
const wordsOf = (error: unknown): string => textOf(fieldsOf(error).message)

/** The user's signature has expired, or an id is none. */
export const isIdentityRefused = (error: unknown): boolean =>
  [20003, 70001].includes(codeOf(error)) || wordsOf(error).includes('Invalid sender or receiver identifier')

/** Another word for the user; the app still knows the error by its code. */
const reworded = (error: unknown, message: string): Error => Object.assign(new Error(message), { code: codeOf(error) })

export function validateUserID(id: unknown): { valid: true; userID: string } | { valid: false; error: string } {
  const userID = typeof id === 'string' ? id.trim() : ''
  if (!userID) return { valid: false, error: '用户ID不能为空' }
  if (userID.length > 32) return { valid: false, error: '用户ID长度必须在1-32个字符之间' }
  if (!/^[\w-]+$/.test(userID)) return { valid: false, error: '用户ID格式无效，只能包含字母、数字、下划线和连字符' }
  return { valid: true, userID }
}

/** How each kind of message is made. */
const CREATORS = {
  text: 'createTextMessage',
  image: 'createImageMessage',
  customImage: 'createCustomMessage',
  video: 'createVideoMessage',
  audio: 'createAudioMessage',
  file: 'createFileMessage',
} as const satisfies Record<string, keyof ChatSdk>

type Kind = keyof typeof CREATORS

/** Kinds of one's own messages that come back to the listeners at once. */
const ECHOED: readonly Kind[] = ['image', 'customImage', 'video']

type Sent = Promise<SdkAnswer<{ message: ImMessage }>>
type Payload = MessageDraft['payload']

/** Sends and reads messages, and tells the user of those that come in. */
export class ImMessages extends ImConnection {
  private unannounced?: ImMessage[]

  protected override handlers() {
    return { ...super.handlers(), MESSAGE_RECEIVED: (messages: ImMessage[]) => this.takeMessages(messages) }
  }

  /** Words of the chat service that its operations take and its messages carry. Known once somebody has signed in. */
  getTypes(): SdkTypes {
    if (!this.sdk) throw new Error(NOT_INITIALISED)
    return this.sdk.TYPES
  }

  /** Here and below, `ID` is that of an earlier attempt, if there may have been one. */
  async sendTextMessage(to: string, conversationType: string, text: string, ID?: string): Sent {
    const target = this.isGroup(conversationType) ? ({ valid: true, userID: to } as const) : validateUserID(to)
    if (!target.valid) throw new Error(target.error)
    if (!this.ensureSDKReady()) throw new Error(NOT_READY)
    return this.send('text', target.userID, conversationType, { text }, ID).catch(error => {
      throw isIdentityRefused(error) ? reworded(error, '发送失败：接收者ID无效或当前用户未登录') : error
    })
  }

  sendImageMessage = (to: string, conversationType: string, file: LocalFile, ID?: string): Sent =>
    this.sendFile('image', to, conversationType, file && { file }, {
      nothing: '图片文件为空',
      notSignedIn: '未登录或IM未就绪',
      ID,
    })

  /** A picture that already has an address, for phones whose SDK sends no files. */
  sendHarmonyImageMessage(to: string, conversationType: string, url: string): Sent {
    const businessID = 'quorvane_image'
    const data = JSON.stringify({ businessID, url, imageUrl: url })
    const payload = url && { data, description: '[图片]', extension: JSON.stringify({ businessID, url }) }
    return this.sendFile('customImage', to, conversationType, payload, {
      nothing: '图片地址为空',
      notSignedIn: '未登录或IM未就绪',
    })
  }

  sendVideoMessage = (to: string, conversationType: string, file: LocalFile): Sent =>
    this.sendFile('video', to, conversationType, file && { file }, { nothing: '视频文件不能为空' })

  /** `duration` in seconds. */
  sendAudioMessage(to: string, conversationType: string, audio: AudioFile | string, duration = 0, ID?: string): Sent {
    const file = typeof audio === 'string' ? { tempFilePath: audio, duration: duration * 1000, fileSize: 0 } : audio
    return this.sendFile('audio', to, conversationType, { file, duration }, { ID })
  }

  sendFileMessage = (to: string, conversationType: string, { files: [file] }: { files: LocalFile[] }): Sent =>
    this.sendFile('file', to, conversationType, file && { file }, { nothing: '文件参数不能为空' })

  private async sendFile(
    kind: Kind,
    to: string,
    conversationType: string,
    payload: Payload | '' | undefined,
    { nothing = '', notSignedIn = NOT_SIGNED_IN, ID }: { nothing?: string; notSignedIn?: string; ID?: string },
  ): Sent {
    if (!this.isReady) throw new Error(notSignedIn)
    if (!payload) throw new Error(nothing)
    return this.send(kind, to, conversationType, payload, ID)
  }

  private async send(kind: Kind, to: string, conversationType: string, payload: Payload, ID = newMessageId()): Sent {
    const tim = this.tim!
    try {
      const answer = await tim.sendMessage(tim[CREATORS[kind]]({ ID, to, conversationType, payload }))
      if (ECHOED.includes(kind) && answer.data.message) this.takeMessages([{ ...answer.data.message, flow: 'out' }])
      return answer
    } catch (error) {
      this.reportIMError(kind, error)
      // The chat service may not know yet of somebody who has an account here.
      if (!this.isGroup(conversationType)) imApi.importImAccount(to).catch(() => undefined)
      throw error
    }
  }

  async revokeMessage(message?: ImMessage): Promise<SdkAnswer> {
    try {
      if (!this.ensureSDKReady()) throw new Error(NOT_INITIALISED)
      if (!message) throw new Error('消息对象为空，无法撤回')
      if (!message.ID) throw new Error('消息对象无效：缺少消息ID')
      if (!message.conversationID) throw new Error('消息对象无效：缺少会话ID')
      if (message.time && Date.now() - message.time * 1000 > REVOCABLE_MS) throw new Error(REVOKE_TOO_LATE)
      return (await this.tim!.revokeMessage(message)) as SdkAnswer
    } catch (error) {
      this.reportIMError('revoke', error)
      const word = REVOKE_FAILURES[codeOf(error)]
      throw word ? reworded(error, word) : error
    }
  }

  async deleteMessage(messages: ImMessage | ImMessage[]): Promise<SdkAnswer> {
    const list = [messages].flat()
    try {
      const tim = this.requireReady()
      if (!list.length || list.some(message => !message?.ID)) throw new Error('消息对象无效，无法删除')
      return (await tim.deleteMessage(list)) as SdkAnswer
    } catch (error) {
      this.reportIMError('delete', error)
      throw error
    }
  }

  async getConversationList(): Promise<SdkAnswer<{ conversationList: ImConversation[] }>> {
    if (!this.tim) throw new Error(SDK_NOT_READY)
    return this.tim.getConversationList()
  }

  /** Newest page first; the next one begins at the last one's `nextReqMessageID`. */
  async getMessageList(conversationID: string, nextReqMessageID = '', count = 15) {
    if (!this.tim) throw new Error(SDK_NOT_READY)
    return (await this.tim.getMessageList({ conversationID, nextReqMessageID, count })).data
  }

  /** `data` is the number, however the SDK tells it. */
  async getTotalUnreadMessageCount(): Promise<SdkAnswer<number>> {
    if (!this.tim || !this.isReady) return { code: 0, data: 0 }
    const answer = await this.tim.getTotalUnreadMessageCount()
    const { code, data, totalUnreadCount } = fieldsOf(answer)
    const inner = fieldsOf(data)
    const isNumber = (value: unknown) => typeof value === 'number'
    const count = [answer, data, inner.totalUnreadCount, inner.unreadCount, totalUnreadCount].find(isNumber)
    return { ...fieldsOf(answer), code: numberOf(code), data: numberOf(count) }
  }

  async markConversationAsRead(conversationID: string): Promise<SdkAnswer> {
    if (!conversationID) throw new Error('conversationID 不能为空')
    const answer = await this.requireReady().setMessageRead({ conversationID })
    const isAbout = ({ messageData }: GlobalNoticeItem) => fieldsOf(messageData).conversationID === conversationID
    globalNotices.value.filter(isAbout).forEach(removeGlobalNotice)
    // The answer doesn't wait for the lists that follow.
    void this.refreshConversations()
    return answer as SdkAnswer
  }

  private async refreshConversations(): Promise<void> {
    const answer = await this.tim?.getConversationList().catch(() => undefined)
    if (answer && this.isReady) this.takeConversations(answer.data)
  }

  /** One after the other; says how each went. */
  async markAllConversationsAsRead() {
    const tim = this.requireReady()
    const results: { conversationID: string; ok: boolean; error?: unknown }[] = []
    for (const { conversationID } of (await tim.getConversationList()).data.conversationList) {
      results.push(
        await tim.setMessageRead({ conversationID }).then(
          () => ({ conversationID, ok: true }),
          error => ({ conversationID, ok: false, error }),
        ),
      )
    }
    const success = results.filter(({ ok }) => ok).length
    return { code: 0, data: { total: results.length, success, failed: results.length - success, results } }
  }

  async getUserOnlineStatus(userID: string): Promise<unknown> {
    if (!this.tim || !this.isReady) return null
    const answer = await this.tim.getUserStatus({ userIDList: [userID] }).catch(() => undefined)
    const [first] = rowsOf(fieldsOf(answer?.data).successUserList ?? answer?.data)
    return first?.statusType ?? null
  }

  protected requireReady(): ChatSdk {
    if (!this.tim || !this.isReady) throw new Error(SDK_NOT_READY)
    return this.tim
  }

  private isGroup(conversationType: string): boolean {
    return conversationType === 'GROUP'
  }

  /** The first message of a burst is told at once, the others together a little later: each notice is drawn over the app. */
  private notify(messages: readonly ImMessage[]): void {
    if (this.unannounced) return void this.unannounced.push(...messages)
    showNotices(messages)
    const later: ImMessage[] = (this.unannounced = [])
    setTimeout(() => {
      if (this.unannounced !== later) return
      this.unannounced = undefined
      if (later.length) this.notify(later)
    }, NOTICE_SPACING_MS)
  }

  protected override reset(): void {
    super.reset()
    this.unannounced = undefined
  }

  private takeMessages(messages: ImMessage[]): void {
    const fromOthers = messages.filter(({ flow, from }) => flow !== 'out' && from !== this.currentUserID)
    if (fromOthers.length && isAppInFront()) this.notify(fromOthers)
    this.updateHeartbeat()
    this.tell('messageReceived', messages)
  }
}
