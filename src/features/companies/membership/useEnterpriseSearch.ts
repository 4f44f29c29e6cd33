import { computed, onScopeDispose, shallowReactive, watch } from 'vue'

interface Found {
  enterpriseEsId: string
  enterpriseName: string
}

/** Companies that are looked for while their name is typed, and the one that was chosen among them. */
export interface EnterpriseSearch<Hit extends Found = Found> {
  text: string
  /** Undefined until the answer to what stands in the field has come. */
  data: Hit[] | undefined
  failed: boolean
  chosen: Hit | undefined
  run(): Promise<void>
}

/** After so long without a key the server is asked, in milliseconds. */
const PAUSE = 300

/** `lasting`: a choice outlives an emptied field. */
export function useEnterpriseSearch<Hit extends Found>(
  find: (keyword: string) => Promise<Hit[]>,
  { lasting = false } = {},
): EnterpriseSearch<Hit> {
  const search: EnterpriseSearch<Hit> = shallowReactive({ text: '', data: undefined, failed: false, chosen: undefined, run })
  const keyword = computed(() => search.text.trim())

  let timer: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => clearTimeout(timer))

  async function run() {
    clearTimeout(timer)
    const wanted = keyword.value
    Object.assign(search, { data: undefined, failed: false })
    if (!wanted) return
    const data = await find(wanted).catch(() => undefined)
    if (wanted !== keyword.value) return
    const chosen = data ? data.find(({ enterpriseEsId }) => enterpriseEsId === search.chosen?.enterpriseEsId) : search.chosen
    Object.assign(search, { data, failed: !data, chosen })
  }

  watch(keyword, wanted => {
    Object.assign(search, { data: undefined, failed: false })
    if (!wanted && !lasting) search.chosen = undefined
    clearTimeout(timer)
    timer = setTimeout(run, PAUSE)
  })
  return search
}
