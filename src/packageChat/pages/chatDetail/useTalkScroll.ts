import { computed, nextTick, ref, watch, type Ref } from 'vue'
import { useSteadyEnd } from '@/features/composer/useSteadyEnd'
import { useResize } from '@/platform/dom'
import { onPageScroll } from '@/platform/pages'
import type { useChat } from './useChat'

const NEAR = 80

/** The newest message stays in sight unless the user reads further up, where older ones join without a jump. */
export function useTalkScroll(
  list: Readonly<Ref<HTMLElement | null>>,
  { messages, state, loadOlder }: ReturnType<typeof useChat>,
) {
  const scroller = computed(() => list.value?.parentElement)
  const isMissingNews = ref(false)
  let isAtEnd = true
  let lastTop = 0

  function toEnd() {
    isAtEnd = true
    isMissingNews.value = false
    scroller.value?.scrollTo({ top: scroller.value.scrollHeight })
  }
  // Also when a picture has come, the keyboard opens or the draft grows.
  useResize(list, () => isAtEnd && toEnd())
  useSteadyEnd(scroller)

  watch(
    () => messages.value.at(-1),
    (last, before) => {
      if (last?.status === 'sending') void nextTick(toEnd)
      else if (!isAtEnd && before && last && !last.isSelf && last.time >= before.time) isMissingNews.value = true
    },
  )

  /** Some pages hold little that can be shown, so one may not do. */
  async function fillTop() {
    const element = scroller.value
    while (element && element.scrollTop <= NEAR && !state.loadingOlder && !state.complete) {
      const { scrollHeight, scrollTop } = element
      if (!(await loadOlder())) return
      await nextTick()
      element.scrollTop = element.scrollHeight - scrollHeight + scrollTop
    }
  }
  watch(
    () => state.loaded,
    () => nextTick(fillTop),
  )

  onPageScroll(scrollTop => {
    const { scrollHeight, clientHeight } = scroller.value!
    // Whoever has not moved up still stands at the end, however much has come in meanwhile.
    isAtEnd = scrollHeight - scrollTop - clientHeight < NEAR || (isAtEnd && scrollTop >= lastTop)
    lastTop = scrollTop
    if (isAtEnd) isMissingNews.value = false
    void fillTop()
  })

  return { isMissingNews, toEnd }
}
