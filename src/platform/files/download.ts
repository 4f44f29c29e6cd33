import { sendHttp } from '../http'
import { decodeSafely } from '../pages/address'
import { isLocalFile, keepFile } from './local'

/** The last part of an address's path, without query and fragment; empty where there is none. */
export const fileNameFromUrl = (address: string): string =>
  decodeSafely(/^(?:[a-z][a-z\d+.-]*:\/\/[^/?#]*)?(?:[^?#]*\/)?([^/?#]*)/i.exec(address)?.[1] ?? '')

/**
 * Fetches an address, without the session, into a local file; a local file is its own answer. `path` is empty for a status
 * other than 200. Rejects with a `TransportError` when no answer comes.
 */
export async function downloadFile(address: string, signal?: AbortSignal): Promise<{ statusCode: number; path: string }> {
  if (isLocalFile(address)) return { statusCode: 200, path: address }
  const { statusCode, data } = await sendHttp({ url: address, responseType: 'blob', timeout: 0, signal })
  if (statusCode !== 200) return { statusCode, path: '' }
  return { statusCode, path: keepFile(data as Blob, fileNameFromUrl(address)).path }
}
