import { fieldsOf, textOf } from '@/core/answer'
import { appEvents } from '@/core/events'
import { ownImUserId } from '@/core/ownIds'
import { isLoggedIn } from '@/core/session'
import { onSessionEnd, onSessionStart } from '@/core/sessionLife'
import { RELATION_TYPES, type ChatContactData } from '@/features/people/openChat'
import { translateText } from '@/i18n'
import { ensureImLogin, renewImLogin } from '@/im/login'
import { isIdentityRefused } from '@/im/messages'
import { blockBetween, BLOCK_TEXTS, ensureChatRelation } from '@/im/relations'
import type { AudioFile, ImMessage, SdkAnswer } from '@/im/sdk'
import { imService } from '@/im/service'
import { createBus } from '@/platform/bus'
import { showToast } from '@/platform/feedback'
import { loadableUrl, type LocalFile } from '@/platform/files'
import { pause, until } from '@/platform/pause'
import { relationIn } from './conversationList'
import { toChatMessage, type ChatMessage } from './messages'
import { ownUnsent } from './unsent'

export interface Addressee extends ChatContactData {
  isGroup: boolean
  conversationID: string
}

/** One's own message that the chat service does not have yet. It outlives its page, the session and the app. */
export interface Letter {
  to: Addressee
  /** Under its `id` the message arrives once, however often it is sent. */
  shown: ChatMessage
  /** What a picture or a voice message holds. */
  file?: LocalFile | AudioFile
}

/** Unsent messages of all chats. */
const letters = ownUnsent<readonly Letter[]>('letters', [])
/** The last letter of each queue. */
const queues = new Map<string, Promise<unknown>>()
/** The newest attempt at each letter, by its id. Only that one may send it. */
const attempts = new Map<string, symbol>()
onSessionEnd(() => {
  queues.clear()
  attempts.clear()
})

/** Tells whoever shows the conversation that the service has a message of the user's. */
export const posted = createBus<{ [conversationID: string]: ChatMessage }>()

export const lettersTo = ({ conversationID }: Addressee): readonly Letter[] =>
  letters.value.filter(({ to }) => to.conversationID === conversationID)
const isWaiting = ({ shown }: Letter): boolean => letters.value.some(({ shown: { id } }) => id === shown.id)

/** Takes the letter out, and puts what follows in its place. */
function replace({ shown }: Letter, ...next: Letter[]): void {
  letters.value = [...letters.value.filter(letter => letter.shown.id !== shown.id), ...next]
}

export const discard = (letter: Letter): void => replace(letter)

/** Unsent messages go when their conversation is deleted or cleared. */
function discardAll({ conversationID }: { conversationID?: string }): void {
  letters.value = letters.value.filter(({ to }) => to.conversationID !== conversationID)
}
appEvents.on('im-conversation-removed', discardAll)
appEvents.on('conversation-cleared', discardAll)

/** The message goes out as soon as it can. Those to the same peer keep their order, only words don't wait for pictures. */
export async function post(letter: Letter): Promise<void> {
  if (!isLoggedIn()) return showToast('请先登录')
  const { to, shown } = letter
  replace(letter, { ...letter, shown: { ...shown, status: 'sending' } })
  const attempt = Symbol(shown.id)
  attempts.set(shown.id, attempt)
  const isDue = () => attempts.get(shown.id) === attempt && isWaiting(letter)
  const queue = `${to.conversationID} ${shown.type === 'text'}`
  const delivery = (queues.get(queue) ?? Promise.resolve()).then(() => deliver(letter, isDue))
  queues.set(
    queue,
    delivery.catch(() => undefined),
  )
  try {
    const sent = await delivery
    if (!sent || !isWaiting(letter)) return
    replace(letter)
    posted.emit(to.conversationID, { ...shown, status: undefined, ...sent, content: sent.content || shown.content })
  } catch (error) {
    if (!isDue()) return
    replace(letter, { ...letter, shown: { ...shown, status: 'failed' } })
    showToast(reasonOf(error))
  }
}

/** What was written so long ago, perhaps "I am at the door", no longer goes out by itself. */
const STALE_MS = 24 * 3_600_000

/** Takes up what was waiting when the app was closed or the session ended. */
function takeUp(): void {
  for (const letter of letters.value) {
    const { shown, file } = letter
    const isStale = Date.now() - shown.time > STALE_MS
    if (shown.status === 'sending' && !isStale) void Promise.all([ensureImLogin(), post(letter)])
    else replace(letter, { ...letter, shown: { ...shown, status: 'failed' } })
    if (file) void showFile(letter, 'path' in file ? file.path : file.tempFilePath)
  }
}

/** Addresses of files are good for one run of the app. */
async function showFile(letter: Letter, path: string): Promise<void> {
  const content = await loadableUrl(path)
  const isShown = ({ shown: { id } }: Letter) => id === letter.shown.id
  letters.value = letters.value.map(one => (isShown(one) ? { ...one, shown: { ...one.shown, content } } : one))
}

onSessionStart(takeUp)
if (isLoggedIn()) takeUp()

const PATIENCE = 5

/** Waits as long as there is no connection. Rejects when the message may not go out; answers nothing once it is no longer due. */
async function deliver(letter: Letter, isDue: () => boolean): Promise<ChatMessage | undefined> {
  const { to } = letter
  let isRenewed = false
  for (let failures = 0; ;) {
    await until(() => imService.isReady)
    if (!isDue()) return undefined
    try {
      if (!to.isGroup) {
        const block = await blockBetween(to.userID)
        if (block) throw new Error(BLOCK_TEXTS.send[block])
        // A talk about a job stays one, wherever it is opened from.
        if (relationIn(to.conversationID) !== RELATION_TYPES.RECRUITMENT) await ensureChatRelation(to)
        // Somebody else may be signed in by now.
        if (!isDue()) return undefined
      }
      return toChatMessage((await send(letter)).data.message, ownImUserId())
    } catch (error) {
      if (isIdentityRefused(error) && !isRenewed) isRenewed = await renewImLogin()
      else if (!isOffline(error)) throw error
      else if (imService.isReady) {
        if (++failures === PATIENCE) throw new Error(translateText('网络错误请检查网络连接'))
        await pause(1000)
      }
    }
  }
}

function send({ to, shown: { type, content, seconds, id }, file }: Letter): Promise<SdkAnswer<{ message: ImMessage }>> {
  const kind = to.isGroup ? 'GROUP' : 'C2C'
  if (type === 'text') return imService.sendTextMessage(to.userID, kind, content, id)
  if (type === 'image') return imService.sendImageMessage(to.userID, kind, file as LocalFile, id)
  return imService.sendAudioMessage(to.userID, kind, file as AudioFile, seconds, id)
}

/** The line broke: the message goes out when it is back. Everything else is a refusal, which has another code. */
const isOffline = (error: unknown): boolean => {
  const { code, message } = fieldsOf(error)
  return code ? [2800, 2801, 3003, 2024].includes(Number(code)) : /网络|未就绪|not\s*ready|network/i.test(textOf(message))
}

const LONGEST_REASON = 30
function reasonOf(error: unknown): string {
  const { data, message } = fieldsOf(error)
  const reason = textOf(fieldsOf(data).message, fieldsOf(data).msg, message)
  if (!reason) return translateText('消息发送失败')
  return reason.length > LONGEST_REASON ? `${reason.slice(0, LONGEST_REASON)}...` : translateText(reason)
}
