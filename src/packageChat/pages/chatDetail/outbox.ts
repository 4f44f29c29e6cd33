import { shallowReactive, watch } from 'vue'
import { fieldsOf, textOf } from '@/core/answer'
import { ownImUserId } from '@/core/ownIds'
import { isLoggedIn, onSessionEnd } from '@/core/session'
import { renewImLogin } from '@/im/login'
import { isIdentityRefused, type SendFailure } from '@/im/messages'
import { blockBetween, BLOCK_TEXTS, ensureChatRelation } from '@/im/relations'
import type { ImMessage, SdkAnswer } from '@/im/sdk'
import { imService } from '@/im/service'
import { translateText } from '@/i18n'
import { createBus } from '@/platform/bus'
import { showToast } from '@/platform/feedback'
import { pause } from '@/platform/pause'
import type { Peer } from './contact'
import { toChatMessage, type ChatMessage } from './messages'

/** One's own message that the chat service does not have yet. */
export interface Letter {
  peer: Peer
  shown: ChatMessage
  send: (to: string, conversationType: string) => Promise<SdkAnswer<{ message: ImMessage }>>
}

/** By conversation. Letters outlive the page on which they were written, but not the user's session. */
const boxes = shallowReactive(new Map<string, Letter[]>())
/** The last letter of each queue. */
const queues = new Map<string, Promise<unknown>>()
onSessionEnd(() => {
  boxes.clear()
  queues.clear()
})

/** Tells whoever shows the conversation that the service has a message of the user's. */
export const posted = createBus<{ [conversationID: string]: ChatMessage }>()

export const lettersTo = ({ conversationID }: Peer): readonly Letter[] => boxes.get(conversationID) ?? []
const isWaiting = ({ peer, shown }: Letter): boolean => lettersTo(peer).some(({ shown: { id } }) => id === shown.id)

/** Takes the letter out, and puts what follows in its place. */
function replace({ peer, shown }: Letter, ...next: Letter[]): void {
  boxes.set(peer.conversationID, [...lettersTo(peer).filter(letter => letter.shown.id !== shown.id), ...next])
}

/** The message goes out as soon as it can. Those to the same peer keep their order, only words don't wait for pictures. */
export async function post(letter: Letter): Promise<void> {
  if (!isLoggedIn()) return showToast('请先登录')
  const { peer, shown } = letter
  replace(letter, { ...letter, shown: { ...shown, status: 'sending' } })
  const queue = `${peer.conversationID} ${shown.type === 'text'}`
  const delivery = (queues.get(queue) ?? Promise.resolve()).then(() => deliver(letter))
  queues.set(
    queue,
    delivery.catch(() => undefined),
  )
  try {
    const sent = await delivery
    if (!sent) return
    replace(letter)
    posted.emit(peer.conversationID, { ...shown, status: undefined, ...sent, content: sent.content || shown.content })
  } catch (error) {
    if (!isWaiting(letter)) return
    replace(letter, { ...letter, shown: { ...shown, status: 'failed' } })
    showToast(reasonOf(error))
  }
}

const PATIENCE = 5

/** Waits as long as there is no connection. Rejects when the message may not go out; answers nothing when the user has left. */
async function deliver(letter: Letter): Promise<ChatMessage | undefined> {
  const { peer, send } = letter
  let attempt = () => send(peer.userID, peer.isGroup ? 'GROUP' : 'C2C')
  let isRenewed = false
  for (let failures = 0; ;) {
    await whenConnected()
    if (!isWaiting(letter)) return undefined
    try {
      if (!peer.isGroup) {
        const block = await blockBetween(peer.userID)
        if (block) throw new Error(BLOCK_TEXTS.send[block])
        await ensureChatRelation(peer)
        if (!isWaiting(letter)) return undefined
      }
      return toChatMessage((await attempt()).data.message, ownImUserId())
    } catch (error) {
      attempt = (error as SendFailure).sendAgain ?? attempt
      if (isIdentityRefused(error) && !isRenewed) isRenewed = await renewImLogin()
      else if (!isOffline(error)) throw error
      else if (imService.isReady) {
        if (++failures === PATIENCE) throw new Error(translateText('网络错误请检查网络连接'))
        await pause(1000)
      }
    }
  }
}

/** Resolves when there is a connection to the chat service; at once when there is one. */
const whenConnected = (): Promise<void> =>
  new Promise(resolve => {
    const stop = watch(
      () => imService.isReady,
      isReady => {
        if (!isReady) return
        resolve()
        // On the first look the watcher does not have its handle yet.
        queueMicrotask(() => stop())
      },
      { immediate: true },
    )
  })

/** The line broke: the message goes out when it is back. Everything else is a refusal. */
const isOffline = (error: unknown): boolean => {
  const { code, message } = fieldsOf(error)
  return [2800, 2801, 3003, 2024].includes(Number(code)) || /网络|未就绪|not\s*ready|network/i.test(textOf(message))
}

const LONGEST_REASON = 30
function reasonOf(error: unknown): string {
  const { data, message } = fieldsOf(error)
  const reason = textOf(fieldsOf(data).message, fieldsOf(data).msg, message)
  if (!reason) return translateText('消息发送失败')
  return reason.length > LONGEST_REASON ? `${reason.slice(0, LONGEST_REASON)}...` : translateText(reason)
}
