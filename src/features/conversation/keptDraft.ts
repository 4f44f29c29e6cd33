import { reactive, watch } from 'vue'
import { LONG_CONVERSATION_PAGE } from '@/core/navigation'
import { isLoggedIn } from '@/core/session'
import { onOtherUser, onSessionStart } from '@/core/sessionLife'
import { ownUnsent, takeOfVisitor } from '@/features/chats/unsent'
import { onPageShow, parsePageUrl, usePage, type Page } from '@/platform/pages'
import type { Draft } from './types'
import { emptyDraft, isEmptyDraft } from './userMessage'

/** The drafts of questions, by page. */
const kept = ownUnsent<Record<string, Draft>>('questions', {})
const keepDraft = (key: string, draft: Draft): void => void (kept.value = { ...kept.value, [key]: draft })

/** Puts more behind what is written on a page, or in its place where it holds all of that. */
export function addToDraft(key: string, more: Partial<Draft>): void {
  const added = { ...emptyDraft(), ...more }
  if (isEmptyDraft(added)) return
  const { text, images, files } = kept.value[key] ?? emptyDraft()
  keepDraft(key, {
    ...added,
    text: added.text.includes(text) ? added.text : `${text}\n${added.text}`,
    images: [...new Set([...images, ...added.images])],
    files: [...files.filter(({ url }) => !added.files.some(known => known.url === url)), ...added.files],
  })
}

/** What a visitor has written is theirs once they have signed in, and stands where they enter the app then. */
function takeFromVisitor() {
  const { route } = parsePageUrl(LONG_CONVERSATION_PAGE)
  for (const draft of Object.values(takeOfVisitor<typeof kept.value>('questions') ?? {})) addToDraft(route, draft)
}
onOtherUser(() => takeOfVisitor('questions'))
onSessionStart(takeFromVisitor)
if (isLoggedIn()) takeFromVisitor()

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
  /** The question from another page that stands in its place. */
  let given = ''
  drafts.set(page, draft)

  watch(draft, () => {
    if (aside && draft.text === given) return
    const text = written?.() ?? draft.text
    const own = { ...draft, text: [aside?.text, text].filter(Boolean).join('\n') }
    known = JSON.stringify(own)
    keepDraft(key, own)
  })
  // The user may have written on in another page of the kind.
  onPageShow(() => {
    const newest = kept.value[key]
    if (newest && JSON.stringify(newest) !== known) Object.assign(draft, newest)
  })

  return {
    draft,
    /** Makes room for a question that comes from another page. */
    setAside(question: Partial<Draft> = {}) {
      aside ??= { ...draft }
      Object.assign(draft, emptyDraft(), question)
      given = draft.text
    },
    /** It has gone out: leaves `rest` to be written on, or what had to make room. */
    clear(rest: Partial<Draft> = {}) {
      const back = rest.text ? undefined : aside
      if (back) aside = undefined
      Object.assign(draft, emptyDraft(), back ?? rest)
    },
  }
}
