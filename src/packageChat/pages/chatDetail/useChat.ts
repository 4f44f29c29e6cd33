import { computed, reactive, ref, watch } from 'vue'
import { postImRecordMsg } from '@/api/im'
import { fieldsOf, textOf } from '@/core/answer'
import { appEvents } from '@/core/events'
import { redirectToLogin } from '@/core/navigation'
import { ownImUserId } from '@/core/ownIds'
import { ensureImLogin, renewImLogin } from '@/im/login'
import { isIdentityRefused } from '@/im/messages'
import { blockBetween, BLOCK_TEXTS, ensureChatRelation } from '@/im/relations'
import type { ImMessage, SdkAnswer } from '@/im/sdk'
import { imService } from '@/im/service'
import { useImEvent } from '@/im/useImEvent'
import { translateText } from '@/i18n'
import { showToast } from '@/platform/feedback'
import { onPageHide, onPageShow } from '@/platform/pages'
import { storage } from '@/platform/storage'
import type { Peer } from './contact'
import { useChatGate } from './gate'
import { mergeMessages, toChatMessage, type ChatMessage } from './messages'
import { putInOutbox, takeFromOutbox, waitingIn, whenConnected } from './outbox'

const PAGE_SIZE = 15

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

/** What is sent: shown at once, and handed to the service when its turn comes. */
interface Outgoing {
  shown: Pick<ChatMessage, 'type' | 'content'> & Partial<ChatMessage>
  send: (to: string, conversationType: string) => Promise<SdkAnswer<{ message: ImMessage }>>
}

let lastLocalId = 0

/** A talk with one person or group, for as long as its page lives. */
export function useChat(peer: Peer) {
  const { conversationID } = peer
  const conversationType = peer.isGroup ? 'GROUP' : 'C2C'
  const gate = useChatGate(peer)

  const delivered = ref<ChatMessage[]>([])
  const isVisible = ref(true)
  const state = reactive({ loading: true, loadingOlder: false, complete: false })
  let cursor = ''

  const reported = ref<string[]>([])
  const readReported = () => {
    const ids = storage.get('reportedMsgIds')
    reported.value = Array.isArray(ids) ? ids.map(String) : []
  }
  readReported()

  const messages = computed(() =>
    [...delivered.value, ...waitingIn(conversationID)].filter(({ id }) => !reported.value.includes(id)),
  )

  const read = (list: readonly ImMessage[]) => list.flatMap(message => toChatMessage(message, ownImUserId()) ?? [])

  function take(news: readonly ChatMessage[]) {
    if (!news.length) return
    delivered.value = mergeMessages(delivered.value, news)
    gate.heard(news)
  }

  async function markRead() {
    if (!imService.isReady) return
    const isRead = await imService.markConversationAsRead(conversationID).then(
      () => true,
      () => false,
    )
    if (isRead) appEvents.emit('conversation-read', { conversationID })
  }

  async function loadNewest() {
    const page = await imService.getMessageList(conversationID, '', PAGE_SIZE).catch(() => undefined)
    if (!page) return
    const isFirst = !delivered.value.length
    // What came meanwhile, and older pages that were looked at, stay.
    const newest = read(page.messageList)
    const known = new Set(newest.map(({ id }) => id))
    const [first] = newest
    const older = first ? delivered.value.filter(one => !known.has(one.id) && one.time < first.time) : []
    const later = delivered.value.filter(one => !known.has(one.id) && !older.includes(one))
    delivered.value = mergeMessages([], [...older, ...newest, ...later])
    gate.heard(newest)
    if (isFirst) {
      cursor = page.nextReqMessageID
      state.complete = !cursor
    }
  }

  async function loadOlder() {
    if (state.loadingOlder || state.complete) return
    state.loadingOlder = true
    const page = await imService.getMessageList(conversationID, cursor, PAGE_SIZE).catch(() => undefined)
    if (page) {
      delivered.value = mergeMessages([], [...read(page.messageList), ...delivered.value])
      cursor = page.nextReqMessageID
      state.complete = !cursor
    }
    state.loadingOlder = false
  }

  const ofThisChat = (list: readonly ImMessage[]) => list.filter(message => message.conversationID === conversationID)

  useImEvent('messageReceived', list => {
    const news = ofThisChat(list)
    if (!news.length) return
    take(read(news))
    if (isVisible.value) void markRead()
  })
  useImEvent('messageModified', list => {
    for (const message of ofThisChat(list)) {
      const [changed] = read([message])
      if (changed) take([changed])
      else delivered.value = delivered.value.filter(({ id }) => id !== message.ID)
    }
  })
  useImEvent('messageRevoked', list => {
    const gone = ofThisChat(list).map(({ ID }) => ID)
    delivered.value = delivered.value.filter(({ id }) => !gone.includes(id))
  })

  async function connect() {
    await Promise.all([loadNewest(), gate.check()])
    state.loading = false
    void markRead()
  }
  watch(
    () => imService.isReady,
    isReady => isReady && void connect(),
    { immediate: true },
  )

  onPageShow(async () => {
    isVisible.value = true
    readReported()
    if (imService.checkKickedOut()) return redirectToLogin()
    if (!(await ensureImLogin())) state.loading = false
    void gate.check()
    void markRead()
  })
  onPageHide(() => {
    isVisible.value = false
    void markRead()
  })

  /** What was said today, for the server's record; it never holds up a message. */
  function keepRecord() {
    const midnight = new Date().setHours(0, 0, 0, 0)
    const said = delivered.value.filter(({ type, time, callRoom }) => type === 'text' && time >= midnight && !callRoom)
    const now = new Date()
    const time = `${now.getFullYear()}-${[now.getMonth() + 1, now.getDate()].map(two).join('-')} ${[now.getHours(), now.getMinutes(), now.getSeconds()].map(two).join(':')}`
    const userId = ownImUserId()
    const msg = said.map(({ isSelf, content }) => (isSelf ? { userId, msg: content } : { toUserId: peer.userID, msg: content }))
    postImRecordMsg({ userId, toUserId: peer.userID, msg, time }).catch(() => undefined)
  }

  /** Rejects with a word for the user when the message may not go out. Waits as long as there is no connection. */
  async function deliver({ send }: Outgoing): Promise<ChatMessage | undefined> {
    for (let renewed = false; ;) {
      await whenConnected()
      try {
        if (!peer.isGroup) {
          const block = await blockBetween(peer.userID)
          if (block) throw new Error(BLOCK_TEXTS.send[block])
          await ensureChatRelation(peer)
        }
        const answer = await send(peer.userID, conversationType)
        return toChatMessage(answer.data.message, ownImUserId())
      } catch (error) {
        if (isIdentityRefused(error) && !renewed) renewed = await renewImLogin()
        else if (!isOffline(error)) throw error
        else if (imService.isReady) await new Promise(resolve => setTimeout(resolve, 1000))
      }
    }
  }

  /** False when the gate is closed; the user has then been told why. Resolves when the service has the message, or refuses it. */
  async function post(outgoing: Outgoing, id = `local_${++lastLocalId}`): Promise<boolean> {
    if (gate.hint.value) {
      showToast(gate.hint.value)
      return false
    }
    const own = { id, time: Date.now(), isSelf: true, sender: { id: ownImUserId(), name: '', avatar: '' }, ...outgoing.shown }
    putInOutbox(conversationID, { ...own, status: 'sending' })
    unsent.set(id, outgoing)
    try {
      const sent = await gate.whileSending(() => deliver(outgoing))
      takeFromOutbox(conversationID, id)
      unsent.delete(id)
      if (sent) take([{ ...own, ...sent, content: sent.content || own.content }])
      if (!peer.isGroup && own.type === 'text') keepRecord()
      return true
    } catch (error) {
      putInOutbox(conversationID, { ...own, status: 'failed' })
      showToast(reasonOf(error))
      return false
    }
  }

  return {
    messages,
    state,
    /** Why the user may not write; empty when they may. */
    hint: gate.hint,
    loadOlder,
    post,
    /** Tries a message again that was refused. */
    repost(id: string) {
      const outgoing = unsent.get(id)
      if (outgoing) void post(outgoing, id)
    },
  }
}

/** How to send what stands in the outbox. */
const unsent = new Map<string, Outgoing>()

const two = (part: number) => String(part).padStart(2, '0')
