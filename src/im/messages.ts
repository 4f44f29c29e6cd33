/*
 * Sends, revokes and deletes chat messages through the SDK of the connection it is given. Text
 * checks its receiver and the connection itself; the other kinds turn their arguments into a
 * payload and pass through sendFile, which refuses when the connection is not ready or there is
 * nothing to send. Both ways end in send, which creates the message and hands it to the SDK. No
 * state is kept here between calls: the handle and the sign-in belong to the connection. Errors
 * reach the caller after being reported, some with other words but the same code.
 */
import * as imApi from '@/api/im'
import { fieldsOf, numberOf, textOf } from '@/core/answer'
import type { LocalFile } from '@/platform/files'
import type { ImConnection } from './connection'
import { newMessageId, type AudioFile, type ChatSdk, type ImMessage, type MessageDraft, type SdkAnswer } from './sdk'

const NOT_READY = 'IM SDK未就绪，请稍后重试'
const NOT_SIGNED_IN = '当前用户未登录或IM未就绪'

const REVOCABLE_MS = 120_000
const REVOKE_TOO_LATE = '消息发送时间超过2分钟，无法撤回'
/**
 * Looked up by the code of a failed revocation; a code that is not listed leaves the error as it
 * came. The first entry shares its words with the check by the clock, so the user reads the same
 * whichever side finds the message too old.
 */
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

/**
 * Trims before it measures and tests, so callers must go on with the returned userID: ' chen_1 '
 * gives 'chen_1'. Anything but a string counts as empty. Length is judged before characters, so 33
 * Chinese characters are reported as too long.
 */
export function validateUserID(id: unknown): { valid: true; userID: string } | { valid: false; error: string } {
  const userID = typeof id === 'string' ? id.trim() : ''
  if (!userID) return { valid: false, error: '用户ID不能为空' }
  if (userID.length > 32) return { valid: false, error: '用户ID长度必须在1-32个字符之间' }
  if (!/^[\w-]+$/.test(userID)) return { valid: false, error: '用户ID格式无效，只能包含字母、数字、下划线和连字符' }
  return { valid: true, userID }
}

const isGroup = (conversationType: string): boolean => conversationType === 'GROUP'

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

/** Sends messages and takes them back. */
export function messagesOver(connection: ImConnection) {
  // The default makes a new id only when ID is undefined, so a retry that brings the id of its
  // earlier attempt keeps it.
  async function send(kind: Kind, to: string, conversationType: string, payload: Payload, ID = newMessageId()): Sent {
    // Stands before the try, so that an error from here is neither reported as a failed send nor
    // followed by an import of the receiver's account.
    const tim = connection.requireSignedIn()
    try {
      const answer = await tim.sendMessage(tim[CREATORS[kind]]({ ID, to, conversationType, payload }))
      // Listeners get a copy marked as outgoing; the answer that goes back to the caller stays as
      // the SDK gave it.
      if (ECHOED.includes(kind) && answer.data.message) connection.takeMessages([{ ...answer.data.message, flow: 'out' }])
      return answer
    } catch (error) {
      connection.reportIMError(kind, error)
      // The chat service may not know yet of somebody who has an account here.
      if (!isGroup(conversationType)) imApi.importImAccount(to).catch(() => undefined)
      throw error
    }
  }

  // The gate for everything but text. Readiness is tested before the payload, so a caller who
  // lacks both hears about the sign-in. Being async, it turns its throws into rejections, on which
  // the senders that are plain functions rely.
  async function sendFile(
    kind: Kind,
    to: string,
    conversationType: string,
    payload: Payload | '' | undefined,
    { nothing = '', notSignedIn = NOT_SIGNED_IN, ID }: { nothing?: string; notSignedIn?: string; ID?: string },
  ): Sent {
    if (!connection.isReady) throw new Error(notSignedIn)
    if (!payload) throw new Error(nothing)
    return send(kind, to, conversationType, payload, ID)
  }

  return {
    /** Here and below, `ID` is that of an earlier attempt, if there may have been one. */
    async sendTextMessage(to: string, conversationType: string, text: string, ID?: string): Sent {
      // The rules and the trimming are for user ids; a group's id goes out as given.
      const target = isGroup(conversationType) ? ({ valid: true, userID: to } as const) : validateUserID(to)
      if (!target.valid) throw new Error(target.error)
      if (!connection.ensureSDKReady()) throw new Error(NOT_READY)
      // send has already reported the failure, so only the words change here.
      return send('text', target.userID, conversationType, { text }, ID).catch(error => {
        throw isIdentityRefused(error) ? reworded(error, '发送失败：接收者ID无效或当前用户未登录') : error
      })
    },

    sendImageMessage: (to: string, conversationType: string, file: LocalFile, ID?: string): Sent =>
      sendFile('image', to, conversationType, file && { file }, {
        nothing: '图片文件为空',
        notSignedIn: '未登录或IM未就绪',
        ID,
      }),

    /** A picture that already has an address, for phones whose SDK sends no files. */
    sendHarmonyImageMessage(to: string, conversationType: string, url: string): Sent {
      const businessID = 'quorvane_image'
      const data = JSON.stringify({ businessID, url, imageUrl: url })
      // An empty url makes the whole payload '', which sendFile refuses. Without this test the
      // JSON around the empty address would pass for content. The description is what
      // messagePreview shows for a message without text.
      const payload = url && { data, description: '[图片]', extension: JSON.stringify({ businessID, url }) }
      return sendFile('customImage', to, conversationType, payload, {
        nothing: '图片地址为空',
        notSignedIn: '未登录或IM未就绪',
      })
    },

    sendVideoMessage: (to: string, conversationType: string, file: LocalFile): Sent =>
      sendFile('video', to, conversationType, file && { file }, { nothing: '视频文件不能为空' }),

    /** `duration` in seconds. */
    sendAudioMessage(to: string, conversationType: string, audio: AudioFile | string, duration = 0, ID?: string): Sent {
      // The file holds milliseconds and the payload seconds: a path with duration 7 gives 7000 in
      // the file and 7 beside it. An AudioFile passes unchanged. The payload is an object in
      // either case, so no words for an empty one are given.
      const file = typeof audio === 'string' ? { tempFilePath: audio, duration: duration * 1000, fileSize: 0 } : audio
      return sendFile('audio', to, conversationType, { file, duration }, { ID })
    },

    // Sends only the first file of the list; an empty list leaves it undefined, which sendFile
    // rejects.
    sendFileMessage: (to: string, conversationType: string, { files: [file] }: { files: LocalFile[] }): Sent =>
      sendFile('file', to, conversationType, file && { file }, { nothing: '文件参数不能为空' }),

    async revokeMessage(message?: ImMessage): Promise<SdkAnswer> {
      try {
        // Inside the try, unlike in send, so a missing sign-in is reported too.
        const tim = connection.requireSignedIn()
        if (!message) throw new Error('消息对象为空，无法撤回')
        if (!message.ID) throw new Error('消息对象无效：缺少消息ID')
        if (!message.conversationID) throw new Error('消息对象无效：缺少会话ID')
        // message.time is in seconds: sent at 1000, a message passes up to and including 1120 by
        // the phone's clock. A missing or zero time skips this check and leaves the decision to
        // the service.
        if (message.time && Date.now() - message.time * 1000 > REVOCABLE_MS) throw new Error(REVOKE_TOO_LATE)
        return (await tim.revokeMessage(message)) as SdkAnswer
      } catch (error) {
        connection.reportIMError('revoke', error)
        const word = REVOKE_FAILURES[codeOf(error)]
        throw word ? reworded(error, word) : error
      }
    },

    async deleteMessage(messages: ImMessage | ImMessage[]): Promise<SdkAnswer> {
      const list = [messages].flat()
      try {
        const tim = connection.requireReady()
        // One entry without an ID refuses the whole list before anything is deleted. A call with
        // undefined ends here too, as the list is then [undefined].
        if (!list.length || list.some(message => !message?.ID)) throw new Error('消息对象无效，无法删除')
        return (await tim.deleteMessage(list)) as SdkAnswer
      } catch (error) {
        connection.reportIMError('delete', error)
        throw error
      }
    },
  }
}
