import { apiBaseUrl } from './config'

const FETCH = '/client/storage/fetch/'

/** Whether an address leads to something that was uploaded. */
export const isStoredFile = (address: string): boolean => address.includes(FETCH)

/** The address of a stored file by its key. */
export const storageFetchUrl = (key: string): string => apiBaseUrl + FETCH + key

/**
 * Where a picture or file can be loaded from, whichever form the server or the phone names it in: address, API path or storage
 * key.
 */
export function resolveAssetUrl(value?: string | null): string {
  const text = value?.trim() ?? ''
  if (!text || /^(?:https?|blob|file|wxfile):/i.test(text) || text.startsWith(`${apiBaseUrl}/`)) return text
  return text.startsWith('/') ? apiBaseUrl + text : storageFetchUrl(text)
}

/** Where a file that ships with the app may be loaded from, best first: the server's copy, then the app's own. */
export function localAssetCandidates(path?: string): string[] {
  if (!path) return []
  const rooted = path.startsWith('/') ? path : `/${path}`
  return [...new Set([resolveAssetUrl(rooted), rooted])]
}
