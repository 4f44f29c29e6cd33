import { computed, onScopeDispose, reactive, ref } from 'vue'
import { listKefuMessages, readKefuFrame, type KefuChatMessage } from '@/api/customerService'
import { wsBaseUrl } from '@/core/config'
import { session } from '@/core/session'
import { usePagedList } from '@/features/lists/usePagedList'
import { showToast } from '@/platform/feedback'
import { openSocket, type Socket } from '@/platform/socket'

const PAGE_SIZE = 20
/** How many pages are fetched at most of what was said while the line was down. */
const MOST_PAGES = 20
/** The service may tell of one message under two ids. */
const SAME_MS = 5000
const LOST = 1006
const RETRY_MS = 5000

/** The talk with the customer service: what was said before, and what comes while the page is open. */
export function useServiceChat() {
  const status = ref<'connecting' | 'connected' | 'disconnected'>('connecting')

  const isKnown = (message: KefuChatMessage): boolean =>
    history.rows.some(
      ({ id, content, isSelf, time }) =>
        id === message.id ||
        (content === message.content && isSelf === message.isSelf && Math.abs(time - message.time) < SAME_MS),
    )
  const isNew = (message: KefuChatMessage): boolean => !!message.content && !isKnown(message)

  let earliest: number | undefined
  /** The newest message first. */
  const history = usePagedList(
    async ({ pageNum, pageSize }) => {
      const page = await listKefuMessages(pageNum, pageSize, pageNum > 1 ? earliest : undefined)
      earliest = page.at(-1)?.time ?? earliest
      return page
    },
    { pageSize: PAGE_SIZE, keep: isNew },
  )
  const firstPage = history.more()

  const hear = (message: KefuChatMessage) => isNew(message) && history.rows.unshift(message)

  /** What was said while there was no line stands in the history alone. */
  async function catchUp() {
    await firstPage
    const missed: KefuChatMessage[] = []
    for (let no = 1; no <= MOST_PAGES; no++) {
      const page = await listKefuMessages(no, PAGE_SIZE, missed.at(-1)?.time)
      missed.push(...page)
      if (page.length < PAGE_SIZE || page.some(isKnown) || !history.rows.length) break
    }
    missed.toReversed().forEach(hear)
  }

  let retry: ReturnType<typeof setTimeout> | undefined
  const connect = (): Socket =>
    openSocket({
      // The service takes the token from nowhere else.
      url: `${wsBaseUrl}/infra/ws?token=${encodeURIComponent(session.refreshToken || session.token)}`,
      timeout: 30_000,
      onOpen() {
        catchUp().catch(() => undefined)
        status.value = 'connected'
      },
      onMessage(data) {
        const message = readKefuFrame(data)
        if (message) hear(message)
      },
      onClose(code) {
        if (status.value !== 'disconnected' && code === LOST) showToast('客服连接失败')
        status.value = 'disconnected'
        retry = setTimeout(() => (socket = connect()), RETRY_MS)
      },
    })
  let socket = connect()
  onScopeDispose(() => {
    socket.close()
    clearTimeout(retry)
  })

  return {
    status,
    messages: computed(() => history.rows.toReversed()),
    history,
    state: reactive({
      loaded: computed(() => history.rows.length > 0 || history.ended),
      loadingOlder: computed(() => history.loading),
      complete: computed(() => history.ended),
    }),
    async loadOlder(): Promise<boolean> {
      const known = history.rows.length
      await history.more()
      return history.rows.length > known
    },
  }
}
