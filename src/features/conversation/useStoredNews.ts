import { onScopeDispose, shallowRef, watch, type Ref } from 'vue'
import { isLoggedIn } from '@/core/session'
import { useLoad } from '@/core/useLoad'
import { onNetworkChange } from '@/platform/device'
import { within } from '@/platform/pause'
import { isAnswering } from './livingConversations'
import { fetchStored, findLogId } from './stored/fetchStored'
import { addFailure, lastQuestion, takeStored } from './stored/takeStored'
import { isIgnoredIn, uncountedMessages } from './stored/unsentQuestions'
import type { Conversation, ConversationRules, StoredEntry } from './types'

/** How often to look for an answer that nobody follows any more, in milliseconds. */
const LOOK = 3000
/** How long the last look may take. */
const LAST_LOOK = 10_000

/** Brings the conversation on the screen up to what the server has stored meanwhile, as soon as nothing is being answered. */
export function useStoredNews(shown: Readonly<Ref<Conversation>>, isInFront: Readonly<Ref<boolean>>, rules: ConversationRules) {
  /** The server may have stored something new, and may have said where. */
  const news = shallowRef<StoredEntry>()
  const reload = (entry?: StoredEntry) => void (news.value = { ...news.value, ...entry })

  async function refresh(entry: StoredEntry) {
    const conversation = shown.value
    const id = entry.id || conversation.logId || (await findLogId(conversation.id))
    // Of a talk that the service does not know, the phone may hold what has not gone out.
    if (!id && !entry.executeTaskId) return void (isAnswering(conversation) || takeStored(conversation, [], rules))
    const { memoryId, contents } = await fetchStored({ ...entry, id, memoryId: conversation.id })
    if (memoryId !== conversation.id) return
    conversation.logId = id
    // An answer has begun meanwhile: its end comes first.
    if (isAnswering(conversation)) reload()
    else takeStored(conversation, contents, rules)
  }
  const loading = useLoad(async (entry: StoredEntry = {}) => {
    if (isLoggedIn()) await refresh(entry)
    return true
  })
  watch(
    () => (loading.loading || isAnswering(shown.value) ? undefined : news.value),
    entry => {
      if (!entry) return
      news.value = undefined
      void loading.run(entry)
    },
  )
  // What did not come is tried again once there has been an answer, or there is a line again. A question may have been overtaken
  // by the next one, too.
  watch(
    () => isAnswering(shown.value),
    isOn => !isOn && (loading.failed || uncountedMessages(shown.value).some(isIgnoredIn(shown.value))) && reload(),
  )
  onScopeDispose(onNetworkChange(isOnline => isOnline && loading.failed && reload()))

  // An answer that nobody follows any more is looked for, and at last given up.
  watch(
    () => isInFront.value && shown.value.missing,
    (missing, _, onCleanup) => {
      if (!missing) return
      const conversation = shown.value
      const giveUp = async () => {
        // The phone may have slept meanwhile.
        await within(LAST_LOOK, refresh({})).catch(() => undefined)
        if (conversation.missing !== missing) return
        conversation.missing = undefined
        const asked = lastQuestion(conversation.messages)
        const reason = missing.reason ?? '请求超时，请检查网络连接后重试。'
        if (asked) addFailure(conversation, asked, missing.rules ?? rules, reason)
      }
      const looking = setInterval(reload, LOOK)
      const givingUp = setTimeout(giveUp, missing.until - Date.now())
      onCleanup(() => {
        clearInterval(looking)
        clearTimeout(givingUp)
      })
      reload()
    },
  )

  return { reload, loading }
}
