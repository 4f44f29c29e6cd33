import { translateText } from '@/i18n'
import { showToast } from '@/platform/feedback'
import { pickFiles, type LocalFile, type PickOptions } from '@/platform/files'

export const DOCUMENT_PICK_FILTER = '.pdf,.doc,.docx,.xls,.xlsx,.ppt,.pptx,.txt,.zip,.rar'

interface Choice extends Pick<PickOptions, 'title' | 'filter' | 'limit'> {
  multiple?: boolean
}

/** Lets the user choose documents of this phone, any file with an empty `filter`. None when they back out, or were told that it failed. */
export async function chooseDocumentFiles({
  title = '选择文件',
  multiple = true,
  filter = DOCUMENT_PICK_FILTER,
  limit,
}: Choice = {}): Promise<LocalFile[]> {
  try {
    const files = await pickFiles({ title: translateText(title), filter, max: multiple ? Infinity : 1, limit })
    return files === 'cancelled' ? [] : files
  } catch {
    showToast('打开文件选择器失败')
    return []
  }
}
