import { computed, onScopeDispose, reactive, ref, watch } from 'vue'
import { postImRecordMsg } from '@/api/im'
import { appEvents } from '@/core/events'
import { secondText } from '@/core/dates'
import { ownImUserId } from '@/core/ownIds'
import { isLoggedIn } from '@/core/session'
import { ensureImLogin, returnToIm } from '@/im/login'
import { newMessageId, type ImMessage } from '@/im/sdk'
import { imService } from '@/im/service'
import { useImEvent } from '@/im/useImEvent'
import { confirm, showToast } from '@/platform/feedback'
import { goBack, onPageHide, onPageShow } from '@/platform/pages'
import { pause } from '@/platform/pause'
import { storage } from '@/platform/storage'
import type { Peer } from './contact'
import { useChatGate } from './gate'
import {
  changeMessage,
  joinNewest,
  joinOlder,
  mergeMessages,
  toChatMessage,
  withWaiting,
  type ChatMessage,
} from '@/features/chats/messages'
import { discard, lettersTo, post, posted, type Letter } from '@/features/chats/outbox'

const PAGE_SIZE = 15
const RETRY_MS = 2000
const LONGEST_RETRY_MS = 16_000

/** Whoever goes on here ends the chats on the other phone. */
const SIGNED_IN_ELSEWHERE = {
  title: '您的账号已在其他设备登录',
  text: '聊天同时只能在一台设备上进行，要在这台设备上继续吗？',
  confirmText: '在此继续',
  cancelText: '返回',
}

/** A talk with one person or group, for as long as its page lives. */
export function useChat(peer: Peer) {
  const { conversationID } = peer
  const gate = useChatGate(peer)

  const delivered = ref<ChatMessage[]>([])
  const state = reactive({
    loaded: false,
    /** It takes longer than it should to reach the service. */
    troubled: false,
    loadingOlder: false,
    complete: false,
  })
  let isVisible = true
  let cursor = ''

  const reported = ref<string[]>([])
  const readReported = () => {
    const ids = storage.get('reportedMsgIds')
    reported.value = Array.isArray(ids) ? ids.map(String) : []
  }
  readReported()

  const messages = computed(() => {
    const waiting = lettersTo(peer).map(({ shown }) => shown)
    return withWaiting(delivered.value, waiting).filter(({ id }) => !reported.value.includes(id))
  })

  const read = (list: readonly ImMessage[]) => list.flatMap(message => toChatMessage(message, ownImUserId()) ?? [])

  function take(news: readonly ChatMessage[]) {
    delivered.value = mergeMessages(delivered.value, news)
    gate.book(news)
  }

  async function markRead() {
    if (!imService.isReady) return
    const isRead = await imService.markConversationAsRead(conversationID).then(
      () => true,
      () => false,
    )
    if (isRead) appEvents.emit('conversation-read', { conversationID })
  }

  let newest: Promise<void> | undefined
  const loadNewest = () => (newest ??= fetchNewest().finally(() => (newest = undefined)))
  async function fetchNewest() {
    void gate.check()
    const page = await imService.getMessageList(conversationID, '', PAGE_SIZE).catch(() => undefined)
    if (!page) return
    const latest = read(page.messageList)
    const { list, isJoined } = joinNewest(delivered.value, latest)
    delivered.value = list
    gate.book(latest)
    if (!isJoined) setCursor(page.nextReqMessageID)
    state.loaded = true
    if (isVisible) void markRead()
  }

  /** False when there was nothing to be had. */
  async function loadOlder(): Promise<boolean> {
    if (state.loadingOlder || state.complete) return false
    state.loadingOlder = true
    const from = cursor
    const page = await imService.getMessageList(conversationID, from, PAGE_SIZE).catch(() => undefined)
    state.loadingOlder = false
    if (!page || from !== cursor) return false
    const older = read(page.messageList)
    delivered.value = joinOlder(older, delivered.value)
    gate.book(older)
    setCursor(page.nextReqMessageID)
    return true
  }

  function setCursor(next: string) {
    cursor = next
    state.complete = !next
  }

  const ofThisChat = (list: readonly ImMessage[]) => list.filter(message => message.conversationID === conversationID)

  useImEvent('messageReceived', list => {
    const news = ofThisChat(list)
    if (!news.length) return
    take(read(news))
    if (isVisible) void markRead()
  })
  useImEvent('friendListUpdated', () => void gate.check())
  useImEvent('messageModified', list => {
    for (const message of ofThisChat(list)) delivered.value = changeMessage(delivered.value, message.ID, read([message])[0])
  })
  useImEvent('messageRevoked', list => {
    const gone = ofThisChat(list).map(({ ID }) => ID)
    delivered.value = delivered.value.filter(({ id }) => !gone.includes(id))
  })
  onScopeDispose(
    posted.on(conversationID, message => {
      take([message])
      if (!peer.isGroup && message.type === 'text') keepRecord()
    }),
  )

  /** While somebody looks at the talk, it tries to get there and to stay connected. */
  let isTrying = false
  async function stayConnected() {
    if (isTrying) return
    isTrying = true
    const patience = setTimeout(() => (state.troubled = true), RETRY_MS)
    const isThere = () => imService.isReady && state.loaded
    for (let wait = RETRY_MS; isVisible && isLoggedIn() && !isThere(); wait = Math.min(wait * 2, LONGEST_RETRY_MS)) {
      if (imService.checkKickedOut()) {
        const stays = await confirm(SIGNED_IN_ELSEWHERE)
        if (stays === false) goBack()
        if (!stays) break
        await returnToIm()
      }
      if (imService.isReady) await loadNewest()
      else if (!imService.isReconnecting) await ensureImLogin()
      if (!isThere()) await pause(wait)
    }
    clearTimeout(patience)
    if (!isLoggedIn()) state.troubled = false
    isTrying = false
  }
  watch(
    () => imService.isReady,
    isReady => void (isReady ? loadNewest() : stayConnected()),
    { immediate: true },
  )

  onPageShow(() => {
    isVisible = true
    readReported()
    void stayConnected()
    if (!state.loaded) return
    void gate.check()
    void markRead()
  })
  onPageHide(() => {
    isVisible = false
    void markRead()
  })
  onScopeDispose(() => (isVisible = false))

  /** What was said today, for the server's record; it never holds up a message. */
  function keepRecord() {
    const midnight = new Date().setHours(0, 0, 0, 0)
    const said = delivered.value.filter(({ type, time, callRoom }) => type === 'text' && time >= midnight && !callRoom)
    const userId = ownImUserId()
    const msg = said.map(({ isSelf, content }) => (isSelf ? { userId, msg: content } : { toUserId: peer.userID, msg: content }))
    postImRecordMsg({ userId, toUserId: peer.userID, msg, time: secondText() }).catch(() => undefined)
  }

  const letterOf = ({ id }: ChatMessage): Letter => lettersTo(peer).find(({ shown }) => shown.id === id)!

  return {
    messages,
    state,
    /** Why the user may not write; empty when they may. */
    hint: gate.hint,
    hasOneMessage: gate.hasOneMessage,
    loadOlder,

    /** False when the user may not write now; they have then been told why. */
    say(shown: Pick<ChatMessage, 'type' | 'content'> & Partial<ChatMessage>, file?: Letter['file']): boolean {
      if (gate.hint.value) {
        showToast(gate.hint.value)
        return false
      }
      const own = {
        id: newMessageId(),
        time: Date.now(),
        isSelf: true,
        sender: { id: ownImUserId(), name: '', avatar: '' },
      }
      void post({ to: peer, shown: { ...own, ...shown }, file })
      return true
    },

    /** Tries a message again that was refused. */
    sayAgain(message: ChatMessage) {
      if (gate.hint.value) showToast(gate.hint.value)
      else void post(letterOf(message))
    },

    /** Gives up on a message that was refused. */
    discard: (message: ChatMessage) => discard(letterOf(message)),
  }
}
