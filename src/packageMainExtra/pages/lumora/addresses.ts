import { digitalHumanPageUrl } from '@/core/config'
import { session } from '@/core/session'
import type { PageQuery } from '@/platform/pages'
import { builtInAddress, webAddressOf } from '@/platform/webPage'

const TOKENS = ['authToken', 'refreshToken'] as const

const withoutTokens = (address: URL): URL => {
  for (const name of TOKENS) address.searchParams.delete(name)
  return address
}

/** Which page to show, fit to be handed on: a digital human, an article about somebody, or what came with a shared link. */
export function pageToShow({ url, id, share, h5Url }: PageQuery): URL {
  const shared = share === 'true' && webAddressOf(h5Url ?? '')
  if (shared) return withoutTokens(shared)

  const given = webAddressOf(url ?? '')
  const address = given ? new URL(given.pathname, given) : builtInAddress(digitalHumanPageUrl)
  const whose = id || given?.searchParams.get('id') || given?.searchParams.get('clientAccountId')
  if (whose) address.searchParams.set('id', whose)
  return address
}

/** Whether the page of the digital humans stands there: it alone knows the user by their session, and may see and hear them. */
export function isDigitalHuman({ origin, pathname }: URL): boolean {
  const own = builtInAddress(digitalHumanPageUrl)
  return origin === own.origin && pathname === own.pathname
}

export function withSession(address: URL): URL {
  const signedIn = new URL(address)
  if (!isDigitalHuman(address)) return signedIn
  const tokens = { authToken: session.token, refreshToken: session.refreshToken }
  for (const name of TOKENS) if (tokens[name]) signedIn.searchParams.set(name, tokens[name])
  return signedIn
}
