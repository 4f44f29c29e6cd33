import { translateText } from '@/i18n'
import { showToast } from '@/platform/feedback'

/** The browser leaves out what is too long for a field, and says nothing. */
export function tellIfFull({ target, data }: InputEvent): void {
  const { value, maxLength: max, selectionStart, selectionEnd } = target as HTMLTextAreaElement
  const length = value.length - (selectionEnd - selectionStart) + (data?.length ?? 0)
  if (data && length > max) showToast(translateText('最多 {max} 字，多出的部分没有加入', { max }))
}
