import { uploadStorageFile, type StoredFileInfo } from '@/api/storage'
import { showOverlay, showToast } from '@/platform/feedback'
import type { LocalFile } from '@/platform/files'

/**
 * Sends files one after the other while the page is covered, up to the first that fails; the user is told how it went. Answers
 * what the server has.
 */
export async function uploadAll(files: readonly LocalFile[], done = '上传成功'): Promise<StoredFileInfo[]> {
  const stored: StoredFileInfo[] = []
  const endOverlay = showOverlay('上传中')
  try {
    for (const file of files) stored.push(await uploadStorageFile(file))
    if (done && stored.length) showToast({ text: done, kind: 'success' })
  } catch {
    // The upload has told why.
  } finally {
    endOverlay()
  }
  return stored
}
