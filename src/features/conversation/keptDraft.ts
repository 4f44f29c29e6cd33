import { reactive, watch } from 'vue'
import { ownUnsent } from '@/features/chats/unsent'
import { onPageShow, usePage, type Page } from '@/platform/pages'
import type { Draft } from './types'
import { emptyDraft, isEmptyDraft } from './userMessage'

/** The drafts of questions, by page. */
const kept = ownUnsent<Record<string, Draft>>('questions', {})

const drafts = new WeakMap<Page, Draft>()
export const isWritingAt = (page: Page): boolean => !isEmptyDraft(drafts.get(page) ?? emptyDraft())

/**
 * What the user is writing to the AI on the calling page: a look elsewhere, the end of the session or a restart of the app takes
 * nothing of it. `written`: their own words, where the page may have put others into the text.
 */
export function useKeptDraft(written?: () => string) {
  const page = usePage()
  const { route, query } = page
  const key = [route, query.type].filter(Boolean).join()
  const draft: Draft = reactive({ ...emptyDraft(), ...kept.value[key] })
  let known = JSON.stringify(kept.value[key])
  let aside: Draft | undefined
  drafts.set(page, draft)

  watch(draft, () => {
    if (aside) return
    const own = { ...draft, text: written?.() ?? draft.text }
    known = JSON.stringify(own)
    kept.value = { ...kept.value, [key]: own }
  })
  // The user may have written on in another page of the kind.
  onPageShow(() => {
    const newest = kept.value[key]
    if (newest && JSON.stringify(newest) !== known) Object.assign(draft, newest)
  })

  return {
    draft,
    /** Makes room for a question that comes from another page. */
    setAside() {
      aside ??= { ...draft }
      Object.assign(draft, emptyDraft())
    },
    /** It has gone out: leaves `rest` to be written on, or what had to make room. */
    clear(rest: Partial<Draft> = {}) {
      const back = rest.text ? undefined : aside
      if (back) aside = undefined
      Object.assign(draft, emptyDraft(), back ?? rest)
    },
  }
}
