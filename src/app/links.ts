import { closePages } from '@/core/leaving'
import { LOADING_ROUTE } from '@/core/navigation'
import { routeOf } from '@/core/routes'
import { isLoggedIn } from '@/core/session'
import { onOtherUser } from '@/core/sessionLife'
import {
  currentPage,
  currentRoute,
  onAnyPageShow,
  openLink,
  openPages,
  parsePageUrl,
  switchTab,
  type Page,
  type PageQuery,
} from '@/platform/pages'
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

/** Keeps the code of an invitation for the sign-in page. */
export function keepInvitation(query: PageQuery): void {
  const code = invitationIn(query)
  if (code) storage.set('invitationCode', code)
}

/** Who is signed in needs these pages for their account alone: a phone that they are binding, say, or their identities. */
export const isForStrangers = (route: string, { source }: PageQuery): boolean =>
  route.startsWith('packageAuth/') && !route.startsWith('packageAuth/identity/') && source !== 'account'

/** Opens a page that somebody outside the app has named, over the one in front; only a tab closes what is open. */
export function openFromOutside(url: string): void {
  if (openLink(url, { onTop: true })) return isLoggedIn() ? undefined : openOnceSignedIn(url)
  if (!routeOf(parsePageUrl(url).route)) return
  // Only a fresh tab takes a query.
  void closePages(openPages(), () => (!url.includes('?') && switchTab(url)) || openLink(url))
}

/** What a link has named to a visitor, and what stood there in its place. */
let wanted: { url: string; page: Page } | undefined
export const openOnceSignedIn = (url: string): void => void (wanted = { url, page: currentPage()! })
onOtherUser(() => (wanted = undefined))

/** They come to it after the sign-in, unless it is open then, or they have turned away from both. */
onAnyPageShow(() => {
  if (!wanted) return
  const { url, page } = wanted
  const isOpen = openPages().includes(page)
  if (openPages().some(({ route }) => route.startsWith('packageAuth/')) || (isOpen && !isLoggedIn())) return
  wanted = undefined
  if (isLoggedIn() && !isOpen) openArrivedLink(url)
})

/** A link into the app that is opened while it runs. */
export const openArrivedLink = (address: string): void =>
  onceStarted(() => {
    const url = address.slice(address.indexOf('#') + 1)
    const { route, query } = parsePageUrl(url)
    if (!isLoggedIn()) keepInvitation(query)
    else if (isForStrangers(route, query)) return
    openFromOutside(url)
  })
