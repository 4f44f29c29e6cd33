import { webOrigin } from '@/core/config'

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

/** What others are told of the page in front. */
export interface SharedPage {
  /** The id of what the page shows. */
  id: string
  title: string
  /** Long ones are cut. */
  content: string
  image?: string
  /** Nobody reports what is their own. */
  authorId?: string
  /** One of `REPORT_TYPES`; without it, a business item. */
  reportType?: string
}

/** Where the web shows what a page of the app shows. */
export const shareLink = (route: string, id: string): string => withQuery(`${webOrigin}/h5/#/${route}`, { id, from: 'share' })
