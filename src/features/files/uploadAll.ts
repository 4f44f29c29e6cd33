import { uploadStorageFile, type StoredFileInfo } from '@/api/storage'
import { whileLoading } from '@/core/waiting'
import { showToast } from '@/platform/feedback'
import type { LocalFile } from '@/platform/files'

/**
 * Sends files one after the other while the page is covered, up to the first that fails; the user is told how it went. Answers
 * what the server has, nothing once the user no longer waits for it.
 */
export async function uploadAll(files: readonly LocalFile[], done = '上传成功'): Promise<StoredFileInfo[]> {
  const stored: StoredFileInfo[] = []
  const send = async (signal: AbortSignal) => {
    for (const file of files) stored.push(await uploadStorageFile(file, { signal }))
    return true
  }
  try {
    if (!(await whileLoading(send, '上传中'))) return []
    if (done && stored.length) showToast({ text: done, kind: 'success' })
  } catch {
    // The upload has told why.
  }
  return stored
}
