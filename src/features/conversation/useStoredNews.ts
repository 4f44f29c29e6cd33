import { onScopeDispose, shallowRef, watch, type Ref } from 'vue'
import { isRunningTask } from '@/core/executionRecords'
import { isLoggedIn } from '@/core/session'
import { useLoad } from '@/core/useLoad'
import { onNetworkChange } from '@/platform/device'
import { onPageShow } from '@/platform/pages'
import { inTime } from '@/platform/pause'
import { isAnswering, isNew } from './livingConversations'
import { fetchStored, findLogId } from './stored/fetchStored'
import { addFailure, takeStored } from './stored/takeStored'
import type { Conversation, ConversationRules, StoredEntry, Turn } from './types'

/** How often to look for an answer that nobody follows any more, in milliseconds. The service tells of the end of older ones. */
const LOOK = 3000
const OLDER_LOOK = 10_000
/** How often to look for the end of a task. */
const TASK_LOOK = 30_000
/** How long a look may take that something waits for. */
const LAST_LOOK = 10_000

const isUnheard = ({ state }: Turn): boolean => state === 'unheard'
const isUnsent = ({ state }: Turn): boolean => state === 'unsent'
const hasRunningTask = ({ messages }: Conversation): boolean =>
  messages.some(({ parts }) => parts.some(part => 'task' in part && part.task && isRunningTask(part.task)))

/** Brings the conversation on the screen up to what the server has stored meanwhile. What is being answered is left alone. */
export function useStoredNews(shown: Readonly<Ref<Conversation>>, isInFront: Readonly<Ref<boolean>>, rules: ConversationRules) {
  /** The server may have stored something new, and may have said where. */
  const news = shallowRef<StoredEntry>()
  const reload = (entry?: StoredEntry) => void (news.value = { ...news.value, ...entry })
  /** Something may be stored behind the question that was being answered. */
  let isBehind = false

  async function refresh(entry: StoredEntry) {
    const conversation = shown.value
    const id = entry.id || conversation.logId || (await findLogId(conversation.id))
    // Of a talk that the service does not know, the phone may hold what has not gone out.
    if (!id && !entry.executeTaskId) return takeStored(conversation, [], rules)
    const { memoryId, contents } = await fetchStored({ ...entry, id, memoryId: conversation.id })
    if (memoryId !== conversation.id) return undefined
    conversation.logId = id
    isBehind = isAnswering(conversation)
    return takeStored(conversation, contents, rules)
  }
  const loading = useLoad(async (entry: StoredEntry = {}) => {
    if (isLoggedIn()) await refresh(entry)
    return true
  })
  watch(
    () => (loading.loading ? undefined : news.value),
    entry => {
      if (!entry) return
      news.value = undefined
      void loading.run(entry)
    },
  )
  // What did not come is tried again once there has been an answer, or there is a line again.
  watch(
    () => isAnswering(shown.value),
    isOn => !isOn && (loading.failed || isBehind || shown.value.turns.some(isUnheard)) && reload(),
  )
  const retry = () => (loading.failed || shown.value.turns.some(isUnsent)) && reload()
  // A line that has only just returned may swallow the first request.
  onScopeDispose(onNetworkChange(isOnline => isOnline && [0, LOOK].forEach(delay => setTimeout(retry, delay))))

  const readStored = () => inTime(LAST_LOOK, refresh({}))
  /** Tells the user that an answer did not come, unless they have its beginning. */
  async function giveUp(turn: Turn, conversation: Conversation) {
    // The phone may have slept meanwhile.
    await readStored()
    if (!isUnheard(turn)) return
    turn.state = 'over'
    const { reason = '请求超时，请检查网络连接后重试。', rules: own = rules } = turn.search ?? {}
    if (turn === conversation.lastTurn || !turn.replies.length) addFailure(conversation, turn, own, reason)
  }
  const unheard = () => (isInFront.value ? shown.value.turns.filter(isUnheard) : [])
  watch(
    // The service may say that it has ended one.
    () => JSON.stringify(unheard().map(({ id, endedAt }) => [id, endedAt])),
    (_, __, onCleanup) => {
      const conversation = shown.value
      const turns = unheard()
      if (!turns.length) return
      const looking = setInterval(reload, turns.includes(conversation.lastTurn) ? LOOK : OLDER_LOOK)
      const givingUp = turns.map(turn => setTimeout(() => void giveUp(turn, conversation), turn.search!.until - Date.now()))
      onCleanup(() => [looking, ...givingUp].forEach(clearInterval))
      reload()
    },
    { immediate: true },
  )
  // The word that a task has ended may be lost.
  watch(
    () => isInFront.value && hasRunningTask(shown.value),
    (isOn, _, onCleanup) => {
      const looking = isOn ? setInterval(reload, TASK_LOOK) : undefined
      onCleanup(() => clearInterval(looking))
    },
  )
  // Another phone may have gone on with it meanwhile.
  onPageShow(() => !isNew(shown.value) && reload())

  return { reload, loading, readStored }
}
