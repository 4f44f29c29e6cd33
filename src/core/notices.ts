import { ref, toRaw } from 'vue'
import { translateText } from '@/i18n'
import { storage } from '@/platform/storage'
import type { ExecutionRecord } from './executionRecords'
import { session } from './session'
import { onSessionEnd } from './sessionLife'

/** A word to the user on top of whatever page is open: a task has ended, or a chat message has come. */
export interface GlobalNoticeItem extends Omit<Partial<ExecutionRecord>, 'id' | 'time'> {
  /** The task, or "msg_" with the chat message's id and time. */
  id: string | number
  /** Names the push that brought it, which may come again. */
  eventId?: string | null
  name: string
  progress: string
  status: number
  time: number | string
  /** What a notice of the `type` "chat" tells of: the message as the chat service gave it, who sent it, and its preview. */
  messageData?: unknown
  senderName?: string
  content?: string
}

export type NewNotice = Partial<GlobalNoticeItem> & Pick<GlobalNoticeItem, 'id'>

const LIMIT = 50

export const globalNoticeStorageKey = (): string => `agent_global_notice_tasks_v2_${session.accountId || 'anonymous'}`

export function loadGlobalNotices(): GlobalNoticeItem[] {
  const stored = storage.get(globalNoticeStorageKey())
  return Array.isArray(stored) ? stored.slice(0, LIMIT) : []
}

/** Newest first. */
export const globalNotices = ref<GlobalNoticeItem[]>(loadGlobalNotices())
export const hasGlobalNotices = ref(globalNotices.value.length > 0)
let shownKey = globalNoticeStorageKey()

/** Answers whether the phone had room for them; with `rethrow` it throws instead. */
export function saveGlobalNotices(notices: GlobalNoticeItem[], rethrow = false): boolean {
  const saved = storage.set(globalNoticeStorageKey(), toRaw(notices).slice(0, LIMIT))
  if (!saved && rethrow) throw new Error('The notices could not be stored')
  return saved
}

/** Each account has a list of its own. */
export function syncGlobalNoticeAccount(): void {
  const key = globalNoticeStorageKey()
  if (key === shownKey) return
  shownKey = key
  globalNotices.value = loadGlobalNotices()
  hasGlobalNotices.value = globalNotices.value.length > 0
}

/** The same push, or without its id the same outcome of the same task. */
const isSameNotice = (notice: GlobalNoticeItem, { eventId, id, status }: NewNotice): boolean =>
  eventId
    ? String(notice.eventId) === String(eventId)
    : String(notice.id) === String(id) && Number(notice.status) === Number(status ?? 0)

/** Throws when the phone could not store the list; the notice is shown all the same. */
export function upsertGlobalNotice(...items: NewNotice[]): void {
  syncGlobalNoticeAccount()
  const named = items.filter(({ id }) => id !== undefined && id !== null)
  if (!named.length) return
  for (const item of named) {
    const notice = { name: translateText('未命名'), progress: '0', status: 0, time: Date.now(), ...item }
    const known = globalNotices.value.find(other => isSameNotice(other, notice))
    if (known) Object.assign(known, notice)
    else globalNotices.value = [notice, ...toRaw(globalNotices.value)].slice(0, LIMIT)
  }
  hasGlobalNotices.value = true
  saveGlobalNotices(globalNotices.value, true)
}

export function removeGlobalNotice(item: NewNotice): void {
  syncGlobalNoticeAccount()
  globalNotices.value = globalNotices.value.filter(notice => !isSameNotice(notice, item))
  saveGlobalNotices(globalNotices.value)
  if (!globalNotices.value.length) hasGlobalNotices.value = false
}

export function clearGlobalNotices(): void {
  syncGlobalNoticeAccount()
  globalNotices.value = []
  hasGlobalNotices.value = false
  storage.remove(shownKey)
}

onSessionEnd(clearGlobalNotices)
