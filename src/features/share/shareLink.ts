import { webOrigin } from '@/core/config'
import { resolveApiUrl } from '@/core/assets'

/** Puts a query into an address: behind a page that stands after "#", but before a mere anchor. */
export function withQuery(address: string, params: Record<string, string | undefined>): string {
  const query = Object.entries(params)
    .filter(([, value]) => value)
    .map(([key, value]) => `${encodeURIComponent(key)}=${encodeURIComponent(value!)}`)
    .join('&')
  if (!query) return address
  const hash = address.indexOf('#')
  const isPage = address[hash + 1] === '/'
  const [head, tail] = hash < 0 || isPage ? [address, ''] : [address.slice(0, hash), address.slice(hash)]
  const questioned = isPage ? head.slice(hash) : head
  return `${head}${questioned.includes('?') ? '&' : '?'}${query}${tail}`
}

/** Where the web shows the item that a page of the app shows. */
export const careerShareLink = (detail: string, id: string): string =>
  withQuery(`${webOrigin || resolveApiUrl('')}/h5/#/packageDetails/details/${detail}`, { id, from: 'share' })
