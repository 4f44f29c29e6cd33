import { computed, shallowReactive, watch } from 'vue'
import { bareGroupId, getRecentContactList, getUserGroupList } from '@/api/im'
import { fieldsOf, rowsOf, textOf, type Fields } from '@/core/answer'
import { appEvents } from '@/core/events'
import { ownImUserId } from '@/core/ownIds'
import { session } from '@/core/session'
import { onSessionEnd } from '@/core/sessionLife'
import type { ImEvents } from '@/im/listeners'
import { RELATION_TYPES } from '@/im/relationTypes'
import type { ImConversation, ImMessage } from '@/im/sdk'
import { imService } from '@/im/service'
import { appState } from '@/platform/app'
import { inTime } from '@/platform/pause'
import { storage } from '@/platform/storage'
import {
  conversationOfGroup,
  groupIn,
  isGroupConversation,
  isHiddenConversation,
  normalizeConversation,
  type ConversationItem,
} from './conversationItems'
import { mergeConversations, withMessages, withNews, withoutLeftGroups, withServiceList } from './conversationNews'
import { forgetDeletion, rememberDeleted, withoutDeleted } from './deletedChats'

const UNREAD_KEY = 'tabbarUnreadCount'

/** The user's conversations, kept as long as they are signed in. */
const state = shallowReactive({
  rows: [] as ConversationItem[],
  loading: true,
  /** People, or groups, could not be had the last time. */
  failed: false,
  groupsFailed: false,
})
export const conversations = state

const shown = computed(() => state.rows.filter(row => !isHiddenConversation(row)))
/** Talks about jobs have a page of their own. */
export const visibleConversations = computed(() =>
  shown.value.filter(row => !isGroupConversation(row) && row.relationType !== RELATION_TYPES.RECRUITMENT),
)

const sum = (rows: readonly Pick<ConversationItem, 'unread'>[]) => rows.reduce((total, { unread }) => total + unread, 0)
/** Unread messages: in all that is listed anywhere, from people, and in groups. */
export const chatUnread = computed(() => sum(shown.value))
export const peopleUnread = computed(() => sum(shown.value.filter(row => !isGroupConversation(row))))
export const groupUnread = computed(() => sum(state.rows.filter(isGroupConversation)))
export const recruitmentUnread = computed(() =>
  sum(state.rows.filter(({ relationType }) => relationType === RELATION_TYPES.RECRUITMENT)),
)
export const unreadInGroup = (groupId: string): number => sum(state.rows.filter(row => groupIn(row) === bareGroupId(groupId)))

/** How the user has met the other one of a conversation; 0 when they are friends, or nobody can tell yet. */
export const relationIn = (conversationID: string): number =>
  state.rows.find(row => row.conversationID === conversationID)?.relationType ?? 0

const cacheKey = () => ['conversationList', ownImUserId()].filter(Boolean).join('_')

/** Older versions kept other fields, and did not always say whose the list was. */
const rememberedRows = (): ConversationItem[] =>
  rowsOf(storage.get(cacheKey()) ?? storage.get('conversationList')).flatMap(row =>
    typeof row.time === 'number' ? (row as ConversationItem & Fields) : (normalizeConversation(row) ?? []),
  )

/** Writing down a long list can be felt, so it is done now and then, and when the user leaves the app. */
const SAVING_MS = 30_000
let saving: ReturnType<typeof setTimeout> | undefined
function save() {
  clearTimeout(saving)
  saving = undefined
  storage.set(cacheKey(), state.rows)
}
appState.on('hide', () => saving && save())

function replaceRows(rows: ConversationItem[]) {
  state.rows = rows
  saving ??= setTimeout(save, SAVING_MS)
}

const change = (conversationID: string, news: Partial<ConversationItem>) =>
  replaceRows(state.rows.map(row => (row.conversationID === conversationID ? withNews(row, news) : row)))

/** The tab bar shows whether anybody has written. */
function tellUnread(count: number) {
  if (storage.get(UNREAD_KEY) === count) return
  storage.set(UNREAD_KEY, count)
  appEvents.emit('tabbarUnreadChange', count)
}

function takeServiceList(list: readonly ImConversation[]) {
  const people = list
    .filter(({ conversationID }) => !conversationID.startsWith('GROUP'))
    .map(({ conversationID, unreadCount, lastMessage }) => ({
      conversationID,
      unread: unreadCount,
      time: (lastMessage?.lastTime ?? 0) * 1000,
    }))
  tellUnread(sum(withoutDeleted(people)))
  if (list.length) replaceRows(withServiceList(state.rows, list))
}

async function syncWithService() {
  // The list is loaded again as soon as the service is there.
  if (!imService.isReady) return
  const answer = await imService.getConversationList().catch(() => undefined)
  if (answer) takeServiceList(answer.data.conversationList)
}

const BURST_MS = 200
let burst: ReturnType<typeof setTimeout> | undefined
let unheard: ImMessage[] = []
let listed: readonly ImConversation[] | undefined
/** Whatever comes in a burst changes the list together. */
const wait = () => (burst ??= setTimeout(takeNews, BURST_MS))

function takeNews() {
  const [messages, list] = [unheard, listed]
  forgetNews()
  if (messages.length) takeMessages(messages)
  if (list) takeServiceList(list)
}

function forgetNews() {
  clearTimeout(burst)
  burst = undefined
  unheard = []
  listed = undefined
}

function takeMessages(messages: readonly ImMessage[]) {
  const rows = withMessages(state.rows, messages)
  const added = rows.slice(0, rows.length - state.rows.length)
  added.forEach(({ conversationID }) => forgetDeletion(conversationID))
  replaceRows(rows)
  isIncomplete ||= added.length > 0
  void syncLater()
}

const SYNC_SPACING_MS = 800
let syncing: Promise<void> | undefined
/** The server alone knows how the user has met somebody new. */
let isIncomplete = false
/** However many messages come, the service is asked once in a while. */
const syncLater = () =>
  (syncing ??= new Promise<void>(resolve => setTimeout(resolve, SYNC_SPACING_MS)).then(() => {
    syncing = undefined
    return isIncomplete ? loadAnew() : syncWithService()
  }))

const PATIENCE_MS = 15_000
let loading: Promise<void> | undefined

/** Brings the list up to date; what is known stays when that fails. */
export function loadConversations(): Promise<void> {
  if (loading) return loading
  const current = load().finally(() => loading === current && (loading = undefined))
  return (loading = current)
}

/** A list that is on its way doesn't know of what has just come. */
const loadAnew = async () => {
  await loading
  await loadConversations()
}

async function load(): Promise<void> {
  if (!state.rows.length) merge(rememberedRows())
  state.loading = true
  isIncomplete = false
  const { token } = session
  async function ask<T>(question: Promise<T[]>, take: (rows?: T[]) => void) {
    const rows = await inTime(PATIENCE_MS, question)
    if (token === session.token) take(rows)
  }
  // People don't wait for groups.
  await Promise.all([
    ask(getRecentContactList(), people => {
      if (people) merge(people.flatMap(row => normalizeConversation(row) ?? []))
      Object.assign(state, { loading: false, failed: !people })
    }),
    ask(getUserGroupList(), groups => {
      if (groups) {
        state.rows = withoutLeftGroups(state.rows, groups)
        merge(groups.map(conversationOfGroup))
      }
      state.groupsFailed = !groups
    }),
  ])
  await syncWithService()
}

const merge = (batch: readonly ConversationItem[]) => replaceRows(mergeConversations(state.rows, withoutDeleted(batch)))

function removeConversationRows({ conversationID = '', userID = '' }: { conversationID?: string; userID?: string }): void {
  // What has come by now goes too.
  takeNews()
  const gone = [conversationID, userID && `C2C${userID}`].filter(Boolean).map(id => id.toLowerCase())
  const isGone = (row: ConversationItem) => gone.includes(row.conversationID.toLowerCase()) || (!!userID && row.userID === userID)
  for (const id of gone) rememberDeleted(id, state.rows.find(row => row.conversationID.toLowerCase() === id)?.time ?? 0)
  replaceRows(state.rows.filter(row => !isGone(row)))
}

const NOT_THERE = 25001
/** Rejects when the chat service keeps it. */
export async function deleteConversation(conversationID: string): Promise<void> {
  await imService.deleteConversation(conversationID).catch((error: unknown) => {
    const { code, message } = fieldsOf(error)
    if (Number(code) !== NOT_THERE && !/没有找到相应的会话|not\s*found/i.test(textOf(message))) throw error
  })
  appEvents.emit('im-conversation-removed', { conversationID })
}

appEvents.on('conversation-read', ({ conversationID }) => {
  takeNews()
  change(conversationID, { unread: 0 })
})
appEvents.on('conversation-cleared', ({ conversationID }) => change(conversationID, { unread: 0, preview: '', time: 0 }))
appEvents.on('im-conversation-removed', removeConversationRows)
appEvents.on('group-created', () => void loadAnew())
appEvents.on('update-conversation-preview', ({ conversationID, userID, name, avatar, preview, time }) => {
  if (state.rows.some(row => row.conversationID === conversationID)) return change(conversationID, { preview, time })
  forgetDeletion(conversationID)
  replaceRows([{ conversationID, userID, name, avatar, preview, time, unread: 0, relationType: 0 }, ...state.rows])
})

// The service forgets its listeners with every session.
watch(
  () => imService.isReady,
  isReady => {
    if (!isReady) return
    const hearMessages = (messages: ImMessage[]) => {
      unheard.push(...messages)
      wait()
    }
    imService.addEventListener('messageReceived', hearMessages, 'news_page_message_listener')
    const hearList = (list: ImEvents['conversationListUpdated']) => {
      listed = Array.isArray(list) ? list : list.conversationList
      wait()
    }
    imService.addEventListener('conversationListUpdated', hearList, 'news_page_conversation_listener')
    void loadConversations()
  },
  { immediate: true },
)

onSessionEnd(() => {
  clearTimeout(saving)
  saving = undefined
  forgetNews()
  loading = undefined
  Object.assign(state, { rows: [], loading: true, failed: false, groupsFailed: false })
  tellUnread(0)
})
