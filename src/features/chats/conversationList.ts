import { computed, shallowReactive, watch } from 'vue'
import { avatarOf, bareGroupId, getRecentContactList, getUserGroupList, type Group } from '@/api/im'
import { fieldsOf, rowsOf, textOf, type Fields } from '@/core/answer'
import { appEvents } from '@/core/events'
import { ownImUserId } from '@/core/ownIds'
import { onSessionEnd, session } from '@/core/session'
import type { ImEvents } from '@/im/listeners'
import { messagePreview } from '@/im/preview'
import type { ImConversation, ImMessage } from '@/im/sdk'
import { imService } from '@/im/service'
import { appState } from '@/platform/app'
import { within } from '@/platform/pause'
import { storage } from '@/platform/storage'
import {
  isGroupConversation,
  isHiddenConversation,
  mergeConversations,
  normalizeConversation,
  type ConversationItem,
} from './conversationItems'
import { forgetDeletion, isDeleted, rememberDeleted } from './deletedChats'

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

/** Talks about jobs have a page of their own. */
const RECRUITMENT = 1
const shown = computed(() => state.rows.filter(row => !isHiddenConversation(row)))
export const visibleConversations = computed(() =>
  shown.value.filter(row => !isGroupConversation(row) && row.relationType !== RECRUITMENT),
)

const sum = (rows: readonly ConversationItem[]) => rows.reduce((total, { unread }) => total + unread, 0)
/** Unread messages: in all that is listed anywhere, and in groups. */
export const chatUnread = computed(() => sum(shown.value))
export const groupUnread = computed(() => sum(state.rows.filter(isGroupConversation)))
export const recruitmentUnread = computed(() => sum(state.rows.filter(({ relationType }) => relationType === RECRUITMENT)))
/** Empty for people. */
const groupIn = (row: ConversationItem): string =>
  isGroupConversation(row) ? bareGroupId(row.conversationID.slice('GROUP'.length)) : ''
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

/** A row of which nothing is new stays the same, so that it is not drawn again. */
const withNews = (row: ConversationItem, news: Partial<ConversationItem>): ConversationItem =>
  Object.entries(news).every(([name, value]) => row[name as keyof ConversationItem] === value) ? row : { ...row, ...news }

const change = (conversationID: string, news: Partial<ConversationItem>) =>
  replaceRows(state.rows.map(row => (row.conversationID === conversationID ? withNews(row, news) : row)))

/** The tab bar shows whether anybody has written. */
function tellUnread(count: number) {
  if (storage.get(UNREAD_KEY) === count) return
  storage.set(UNREAD_KEY, count)
  appEvents.emit('tabbarUnreadChange', count)
}

/** The chat service alone counts what is unread, and knows the newest names and pictures. */
function takeServiceList(list: readonly ImConversation[]) {
  const people = list.filter(({ conversationID }) => !conversationID.startsWith('GROUP'))
  tellUnread(people.reduce((total, { unreadCount }) => total + unreadCount, 0))
  const known = new Map(list.map(one => [one.conversationID, one]))
  if (!known.size) return
  replaceRows(
    state.rows.map(row => {
      const one = known.get(row.conversationID)
      if (!one) return row
      const profile = fieldsOf(one.userProfile ?? one.groupProfile)
      return withNews(row, {
        unread: one.unreadCount,
        name: textOf(profile.nick, profile.name) || row.name,
        avatar: avatarOf(textOf(profile.avatar)) || row.avatar,
        ...(one.lastMessage && { preview: messagePreview(one.lastMessage), time: one.lastMessage.time * 1000 }),
      })
    }),
  )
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
  const news = new Map<string, ConversationItem>()
  const rows = new Map(state.rows.map(row => [row.conversationID, row]))
  for (const message of messages) {
    const { conversationID, from, flow } = message
    const isOwn = flow === 'out' || from === ownImUserId()
    const old = news.get(conversationID) ?? rows.get(conversationID)
    const person = !isOwn && !conversationID.startsWith('GROUP')
    const userID = conversationID.replace(/^(C2C|GROUP)/, '')
    news.set(conversationID, {
      conversationID,
      userID,
      relationType: 0,
      name: (person && message.nick) || userID,
      avatar: person ? avatarOf(message.avatar) : '',
      ...old,
      unread: (old?.unread ?? 0) + (isOwn ? 0 : 1),
      preview: messagePreview(message),
      time: message.time * 1000,
    })
  }
  // A known conversation keeps its place under the user's finger; a new one comes first.
  const fresh = [...news.values()].filter(({ conversationID }) => !rows.has(conversationID))
  fresh.forEach(({ conversationID }) => forgetDeletion(conversationID))
  replaceRows([...fresh.reverse(), ...state.rows.map(row => news.get(row.conversationID) ?? row)])
  isIncomplete ||= fresh.length > 0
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
  /** Answers whether it failed; undefined when nobody is there any more to see it. */
  async function ask<T>(question: Promise<T[]>, take: (rows: T[]) => void) {
    const rows = await within(PATIENCE_MS, question).catch(() => undefined)
    if (token !== session.token) return undefined
    if (rows) take(rows)
    return !rows
  }
  // Neither waits for the other.
  const people = ask(getRecentContactList(), rows => merge(rows.flatMap(row => normalizeConversation(row) ?? [])))
  const groups = ask(getUserGroupList(), takeGroups)
  const failed = await people
  if (failed !== undefined) Object.assign(state, { loading: false, failed })
  const groupsFailed = await groups
  if (groupsFailed !== undefined) Object.assign(state, { groupsFailed })
  await syncWithService()
}

const merge = (batch: readonly ConversationItem[]) =>
  replaceRows(
    mergeConversations(
      state.rows,
      batch.filter(row => !isDeleted(row)),
    ),
  )

function takeGroups(groups: readonly Group[]) {
  // Whoever was taken out of a group finds nothing there, and could never read what is unread.
  const own = new Set(groups.map(({ id }) => bareGroupId(id)))
  state.rows = state.rows.filter(row => !groupIn(row) || own.has(groupIn(row)))
  merge(
    groups.map(({ id, name, avatar, unread }) => ({
      conversationID: `GROUP${id}`,
      userID: id,
      name,
      avatar,
      unread,
      relationType: 0,
      preview: '',
      time: 0,
    })),
  )
}

export function removeConversationRows({ conversationID = '', userID = '' }: { conversationID?: string; userID?: string }): void {
  const gone = [conversationID, userID && `C2C${userID}`].filter(Boolean).map(id => id.toLowerCase())
  const isGone = (row: ConversationItem) => gone.includes(row.conversationID.toLowerCase()) || (!!userID && row.userID === userID)
  gone.forEach(rememberDeleted)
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
