import { fieldsOf, numberOf, textOf } from '@/core/answer'
import { uploadWithAuth, type UploadOptions } from '@/core/request'
import { showToast } from '@/platform/feedback'
import { readLocalFile, type LocalFile } from '@/platform/files'

export interface StoredFileInfo {
  /** Absolute, or a path of the API: `resolveAssetUrl` makes it one that can be loaded. */
  url: string
  name: string
  key: string
  size: number
  fileType: string
}

/**
 * Sends a local file to the server's store. Rejects when the store did not take it or names no address; the user has then
 * been told, unless `signal` ended the transfer.
 */
export async function uploadStorageFile(
  { path, name }: Pick<LocalFile, 'path' | 'name'>,
  options: Partial<Omit<UploadOptions, 'url' | 'file' | 'name' | 'fileName'>> = {},
): Promise<StoredFileInfo> {
  const file = await readLocalFile(path)
  const answer = file && fieldsOf(await uploadWithAuth({ ...options, url: '/client/storage/upload', file, fileName: name }))
  const stored = fieldsOf(answer?.data)
  const url = textOf(stored.url, stored.path, stored.fileUrl, typeof answer?.data === 'string' ? answer.data : '', answer?.url)
  if (!file || !url) {
    showToast('上传失败')
    throw new Error('上传失败')
  }
  return {
    // Lists of files travel joined by commas.
    url: url.replaceAll(',', '%2C'),
    name: textOf(stored.name, name),
    key: textOf(stored.key),
    size: numberOf(stored.size, file.size),
    fileType: textOf(stored.fileType, stored.type),
  }
}
