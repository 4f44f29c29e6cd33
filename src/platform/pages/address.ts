export type PageQuery = Record<string, string>

type QueryValue = string | number | boolean | null | undefined

/** The address of a page with its query; values are encoded here and decoded once, when the page opens. Absent ones are left out. */
export function pageUrl(path: string, query: Record<string, QueryValue> = {}): string {
  const parts = Object.entries(query)
    .filter(([, value]) => value !== undefined && value !== null)
    .map(([key, value]) => `${encodeURIComponent(key)}=${encodeURIComponent(String(value))}`)
  return `/${bareRoute(path)}${parts.length ? `?${parts.join('&')}` : ''}`
}

const bareRoute = (path: string): string => path.replace(/^\/+/, '')

/** Keeps a text that is not validly encoded as it stands. */
export function decodeSafely(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

export function parsePageUrl(url: string): { route: string; query: PageQuery } {
  const [path = '', search = ''] = splitOnce(url, '?')
  const query: PageQuery = {}
  for (const part of search.split('&')) {
    const [key = '', value = ''] = splitOnce(part, '=')
    if (key) query[decodeSafely(key)] = decodeSafely(value)
  }
  return { route: bareRoute(path), query }
}

function splitOnce(text: string, mark: string): [string, string?] {
  const at = text.indexOf(mark)
  return at < 0 ? [text] : [text.slice(0, at), text.slice(at + 1)]
}

/** A value of a link's query, empty when absent. Links made elsewhere write "null" and "undefined" for what they lack. */
export const queryText = (value = ''): string => (value === 'null' || value === 'undefined' ? '' : value.trim())
