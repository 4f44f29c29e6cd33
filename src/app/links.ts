import { closePages } from '@/core/leaving'
import { LOADING_ROUTE } from '@/core/navigation'
import { routeOf } from '@/core/routes'
import { isLoggedIn } from '@/core/session'
import { currentRoute, onAnyPageShow, openLink, openPages, parsePageUrl, type PageQuery } from '@/platform/pages'
import { storage } from '@/platform/storage'

export const isStarting = (): boolean => currentRoute() === LOADING_ROUTE

/** Whoever comes from outside may have started the app: what they are led to then opens over the page that the launch leads to. */
export function onceStarted(navigate: () => void): void {
  if (!isStarting()) return navigate()
  const stop = onAnyPageShow(() => {
    if (isStarting()) return
    stop()
    navigate()
  })
}

export const invitationIn = ({ invitationCode, inviteCode }: PageQuery): string | undefined => invitationCode || inviteCode

/** Waits for the sign-in page. */
export function keepInvitation(query: PageQuery): void {
  const code = invitationIn(query)
  if (code) storage.set('invitationCode', code)
}

/** Who is signed in needs these pages for their account alone: a phone that they are binding, say. */
export const isForStrangers = (route: string, { source }: PageQuery): boolean =>
  route.startsWith('packageAuth/') && source !== 'account'

/** A link into the app that is opened while it runs. Its page opens over the one in front; only a tab closes what is open. */
export const openArrivedLink = (address: string): void =>
  onceStarted(() => {
    const url = address.slice(address.indexOf('#') + 1)
    const { route, query } = parsePageUrl(url)
    if (!isLoggedIn()) keepInvitation(query)
    else if (isForStrangers(route, query)) return
    if (!openLink(url, { onTop: true }) && routeOf(route)) void closePages(openPages(), () => openLink(url))
  })
