import { computed, onScopeDispose, reactive, ref, shallowRef } from 'vue'
import { postImRecordMsg } from '@/api/im'
import { secondText } from '@/core/dates'
import { appEvents } from '@/core/events'
import { ownImUserId } from '@/core/ownIds'
import { markedMessages } from '@/features/chats/markedMessages'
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
import { newMessageId, type ImMessage } from '@/im/sdk'
import { imService } from '@/im/service'
import { useImEvent } from '@/im/useImEvent'
import { showToast } from '@/platform/feedback'
import { isShown, onPageHide, onPageShow, usePage } from '@/platform/pages'
import type { Peer } from './contact'
import { useChatGate } from './gate'
import { useConnection } from './useConnection'

const PAGE_SIZE = 15
/** A talk with one person or group, for as long as its page lives. */
export function useChat(peer: Peer) {
  const page = usePage()
  const { conversationID } = peer
  const gate = useChatGate(peer)

  const delivered = shallowRef<ChatMessage[]>([])
  const state = reactive({
    loaded: false,
    /** It takes longer than it should to reach the service. */
    troubled: false,
    loadingOlder: false,
    olderFailed: false,
    complete: false,
  })
  let cursor = ''

  const reported = ref<string[]>([])

  const messages = computed(() => {
    const waiting = lettersTo(peer).map(({ shown }) => shown)
    return withWaiting(delivered.value, waiting).filter(({ id }) => !reported.value.includes(id))
  })

  const read = (list: readonly ImMessage[]) => list.flatMap(message => toChatMessage(message, ownImUserId()) ?? [])

  function showNews(news: readonly ChatMessage[]) {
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
    const answer = await imService.getMessageList(conversationID, '', PAGE_SIZE).catch(() => undefined)
    if (!answer) return
    const latest = read(answer.messageList)
    const { list, isJoined } = joinNewest(delivered.value, latest)
    delivered.value = list
    gate.book(latest)
    if (!isJoined) setCursor(answer.nextReqMessageID)
    state.loaded = true
    if (isShown(page)) void markRead()
  }

  /** False when there was nothing to be had. */
  async function loadOlder(): Promise<boolean> {
    if (state.loadingOlder || state.complete) return false
    state.loadingOlder = true
    const from = cursor
    const answer = await imService.getMessageList(conversationID, from, PAGE_SIZE).catch(() => undefined)
    Object.assign(state, { loadingOlder: false, olderFailed: !answer })
    if (!answer || from !== cursor) return false
    const older = read(answer.messageList)
    delivered.value = joinOlder(older, delivered.value)
    gate.book(older)
    // A service that does not move on would send the same page for ever.
    setCursor(answer.nextReqMessageID === from ? '' : answer.nextReqMessageID)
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
    showNews(read(news))
    if (isShown(page)) void markRead()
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
      showNews([message])
      if (!peer.isGroup && message.type === 'text') keepRecord()
    }),
  )

  useConnection(state, loadNewest)

  onPageShow(() => {
    reported.value = markedMessages('reportedMsgIds')
    if (!state.loaded) return
    void gate.check()
    void markRead()
  })
  onPageHide(() => void markRead())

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
