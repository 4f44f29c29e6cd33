import { sendHttp, TransportError } from '../http'
import { shellPlugin, type PhoneShell } from '../native/shell'
import { decodeSafely } from '../pages/address'
import { isReachable, webAddressOf } from '../webPage'
import { isLocalFile, keepFile } from './local'

/** The last part of an address's path, without query and fragment; empty where there is none. */
export const fileNameFromUrl = (address: string): string =>
  decodeSafely(/^(?:[a-z][a-z\d+.-]*:\/\/[^/?#]*)?(?:[^?#]*\/)?([^/?#]*)/i.exec(address)?.[1] ?? '')

/** The file is there, but its server keeps it from the pages of others: only a window of the browser can show it. */
export class ForeignFileError extends TransportError {
  constructor(readonly address: string) {
    super('request:fail forbidden by the server')
  }
}

const fetchInBrowser: PhoneShell['download'] = async (address, signal) => {
  try {
    return await sendHttp({ url: address, responseType: 'blob', timeout: 0, signal })
  } catch (error) {
    const url = webAddressOf(address)
    throw url && !signal?.aborted && (await isReachable(url)) ? new ForeignFileError(address) : error
  }
}

/**
 * Fetches an address, without the session, into a local file; a local file is its own answer. `path` is empty for a status
 * other than 200. Rejects with a `TransportError` when no answer comes.
 */
export async function downloadFile(address: string, signal?: AbortSignal): Promise<{ statusCode: number; path: string }> {
  if (isLocalFile(address)) return { statusCode: 200, path: address }
  const { statusCode, data } = await (shellPlugin('download') ?? fetchInBrowser)(address, signal)
  if (statusCode !== 200) return { statusCode, path: '' }
  return { statusCode, path: keepFile(data as Blob, fileNameFromUrl(address)).path }
}
