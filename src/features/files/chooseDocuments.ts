import { translateText } from '@/i18n'
import { showToast } from '@/platform/feedback'
import { pickFiles, type LocalFile } from '@/platform/files'

export const DOCUMENT_PICK_FILTER = '.pdf,.doc,.docx,.xls,.xlsx,.ppt,.pptx,.txt,.zip,.rar'

/** Lets the user choose documents of this phone, any file with an empty `filter`. None when they back out, or were told that it failed. */
export async function chooseDocumentFiles({ title = '选择文件', multiple = true, filter = DOCUMENT_PICK_FILTER } = {}): Promise<
  LocalFile[]
> {
  try {
    const files = await pickFiles({ title: translateText(title), filter, max: multiple ? Infinity : 1 })
    return files === 'cancelled' ? [] : files
  } catch {
    showToast('打开文件选择器失败')
    return []
  }
}
