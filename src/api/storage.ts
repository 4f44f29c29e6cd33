import { fieldsOf, numberOf, textOf } from '@/core/answer'
import { resolveApiUrl } from '@/core/assets'
import { apiBaseUrl } from '@/core/config'
import { uploadWithAuth, type UploadOptions } from '@/core/request'
import { showToast } from '@/platform/feedback'
import { readLocalFile, type LocalFile } from '@/platform/files'

export interface StoredFileInfo {
  /** Absolute, or a path of the API: `resolveFileUrl` makes it one that can be loaded. */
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
    url,
    name: textOf(stored.name, name),
    key: textOf(stored.key),
    size: numberOf(stored.size, file.size),
    fileType: textOf(stored.fileType),
  }
}

const FETCH = '/client/storage/fetch/'

/** Whether an address leads to something that was uploaded. */
export const isStoredFile = (address: string): boolean => address.includes(FETCH)

/** The address of a stored file by its key; an address passes unchanged. */
export const storageFetchUrl = (key?: string | null): string =>
  !key ? '' : key.startsWith('http') ? key : `${apiBaseUrl}${FETCH}${key}`

/** Where a file can be loaded from, whichever form the server or the phone names it in: address, API path or storage key. */
export function resolveFileUrl(value?: string | null): string {
  const address = value?.trim() ?? ''
  if (/^(?:https?|blob|file|wxfile):/i.test(address) || address.startsWith(`${apiBaseUrl}/`)) return address
  return address.startsWith('/') ? resolveApiUrl(address) : storageFetchUrl(address)
}
