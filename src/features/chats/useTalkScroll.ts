import { computed, nextTick, ref, watch, type Ref } from 'vue'
import { useFollowEnd } from '@/features/lists/useFollowEnd'
import { onPageScroll } from '@/platform/pages'

const NEAR = 80

interface Talk {
  messages: Readonly<Ref<readonly { time: number; isSelf: boolean; status?: string }[]>>
  /** `loaded` once the newest messages are there, `complete` once all are. */
  state: { loaded: boolean; loadingOlder: boolean; complete: boolean }
  /** Answers whether there was anything to be had. */
  loadOlder(): Promise<boolean>
}

/** The newest message stays in sight unless the user reads further up, where older ones join without a jump. */
export function useTalkScroll(list: Readonly<Ref<HTMLElement | null>>, { messages, state, loadOlder }: Talk) {
  const scroller = computed(() => list.value?.parentElement)
  const { follows: isAtEnd, toEnd } = useFollowEnd(scroller, list)
  const isMissingNews = ref(false)
  watch(isAtEnd, () => (isMissingNews.value = false))

  watch(
    () => messages.value.at(-1),
    (last, before) => {
      if (last?.status === 'sending') void nextTick(toEnd)
      else if (!isAtEnd.value && before && last && !last.isSelf && last.time >= before.time) isMissingNews.value = true
    },
  )

  /** How far from the end the user has scrolled to. What comes and goes above that leaves it as it is. */
  let fromEnd = 0
  const note = ({ scrollHeight, scrollTop }: HTMLElement) => (fromEnd = scrollHeight - scrollTop)

  /** Some pages hold little that can be shown, so one may not do. */
  async function fillTop() {
    const element = scroller.value
    if (element) note(element)
    while (element && element.scrollTop <= NEAR && !state.loadingOlder && !state.complete) {
      if (!(await loadOlder())) return
      await nextTick()
      if (isAtEnd.value) toEnd()
      else element.scrollTop = element.scrollHeight - fromEnd
    }
  }
  watch(
    () => state.loaded,
    async () => {
      await nextTick()
      toEnd()
      await fillTop()
    },
  )

  onPageScroll(fillTop)

  return { isAtEnd, isMissingNews, toEnd, fillTop }
}
