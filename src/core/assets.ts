import { apiBaseUrl } from './config'

/** The address of an API path; an address that begins with "http" passes unchanged. */
export const resolveApiUrl = (path?: string | null): string => (!path ? '' : path.startsWith('http') ? path : apiBaseUrl + path)

/** The address of a server file or picture, of which the server may send a path only. An address passes unchanged. */
export function resolveAssetUrl(value?: string | number | null): string {
  const text = String(value || '')
  return !text || /^https?:\/\//.test(text) || text.startsWith(`${apiBaseUrl}/`) ? text : apiBaseUrl + text
}

/** Where a file that ships with the app may be loaded from, best first: the server's copy, then the app's own. */
export function localAssetCandidates(path?: string): string[] {
  if (!path) return []
  const rooted = path.startsWith('/') ? path : `/${path}`
  return [...new Set([resolveAssetUrl(rooted), rooted])]
}
