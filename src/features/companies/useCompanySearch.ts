import { computed, onScopeDispose, watch, type Ref } from 'vue'
import { selectCompanyName } from '@/api/enterprises'
import { useLoad } from '@/core/useLoad'

const TYPING_MS = 500

/** Looks companies up by name while the user types; `find` does so at once. */
export function useCompanySearch(keyword: Readonly<Ref<string>>) {
  const load = useLoad(selectCompanyName)
  let typing: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => clearTimeout(typing))

  /** What the companies belong to. */
  let asked = ''
  function find() {
    clearTimeout(typing)
    asked = keyword.value
    void load.run(asked)
  }

  watch(keyword, typed => {
    clearTimeout(typing)
    if (!typed) {
      asked = ''
      load.data = undefined
    } else if (typed !== asked) typing = setTimeout(find, TYPING_MS)
  })

  const companies = computed(() => (keyword.value && !load.failed && load.data) || [])
  return { load, companies, find }
}
