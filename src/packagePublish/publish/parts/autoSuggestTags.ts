import { suggestCareerTags } from '@/api/careerAi'
import { toastError } from '@/core/toasts'
import { whileLoading } from '@/core/waiting'
import type { Values } from '@/features/forms/fields'
import { realTags } from '@/features/forms/tags'
import type { Form } from '@/features/forms/useForm'
import { showToast, shownToast } from '@/platform/feedback'
import { useTypingScroll } from '@/platform/keyboard'
import { onPageScroll } from '@/platform/pages'
import type { PublishField } from './fields'
import { projectForTags } from './toldToAi'

/**
 * Lets the AI find tags, once for each page: as soon as the user has told enough and scrolls on. `sourceOf` is what it gets to
 * read, the title unless told otherwise.
 */
export function autoSuggestTags(
  form: Form<Values>,
  fields: readonly PublishField[],
  sourceOf?: (values: Values) => string,
): void {
  const title = fields.find(({ role }) => role === 'title')!
  const tags = fields.find(({ role }) => role === 'tags')!.name
  let isDone = false
  const isShowingField = useTypingScroll()

  async function suggest() {
    const source = sourceOf ? sourceOf(form.values) : projectForTags(form.values[title.name])
    // A word that stands there is about what the user has to do first; it may be what has scrolled the page.
    if (isDone || form.saving || shownToast.value || !source || isShowingField()) return
    isDone = true
    try {
      const found = await whileLoading(() => suggestCareerTags(source), '标签自动生成中')
      if (!found) return
      if (found.length) form.values[tags] = [...new Set([...realTags(form.values[tags] as string[]), ...found])]
      showToast('标签已自动生成，可自行修改')
    } catch (error) {
      toastError(error, '标签生成失败')
    }
  }
  onPageScroll(() => void suggest())
}
