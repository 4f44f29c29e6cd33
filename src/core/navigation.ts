import {
  closeLowest,
  goBack,
  openPage,
  openPages,
  pageUrl,
  parsePageUrl,
  relaunch,
  replacePage,
  switchTab,
  type Page,
} from '@/platform/pages'
import { webAddressOf } from '@/platform/webPage'
import { closePages } from './leaving'
import { isOnboardingDue } from './onboarding'
import { isWizardOpen, WIZARD_PAGE } from './profileWizard'
import { isLoggedIn } from './session'
import { onOtherUser } from './sessionLife'
import { copyForUser } from './toasts'

/** Covers the launch until it is decided where the user enters. */
export const LOADING_ROUTE = 'pages/loading/loading'
export const HOME_PAGE = '/pages/home/home'
export const LOGIN_PAGE = '/packageAuth/login/login'
const ONBOARDING_PAGE = '/packageAuth/onboarding/onboarding'
export const LONG_CONVERSATION_PAGE = '/packageQuorvaneai/pages/longConversation/longConversation'
/** Where a signed-in user enters the app. */
export const entryPage = (): string => (isWizardOpen() ? WIZARD_PAGE : LONG_CONVERSATION_PAGE)

/**
 * Leaves for a tab from a page whose work is done. What the pages below hold half-written goes only with the user's consent; else they
 * are led back to it.
 */
export async function goToTab(page: string): Promise<void> {
  const written = await closePages(openPages().slice(0, -1), () => switchTab(page) || relaunch(page))
  if (written) goBack(openPages().length - 1 - openPages().indexOf(written))
}
export const goHomeTab = (): Promise<void> => goToTab(HOME_PAGE)

const isForSignIn = (route: string): boolean => route.startsWith('packageAuth/')

/** Where the user was reading when they asked to sign in. */
let readPage: Page | undefined

/** Whoever is thrown out in the middle of a page comes back to it, also where it asks nobody before it closes. */
const isInUse = (page: Page) => page === readPage || page.hasDraft?.() || (!isForSignIn(page.route) && page.holdsText?.())
/** The place of the highest one; -1 where there is none. */
const writingAt = (): number => openPages().findLastIndex(isInUse)

/** What the user is writing waits below the sign-in page. */
export const openSignIn = (page = LOGIN_PAGE): boolean => (writingAt() >= 0 && openPage(page)) || relaunch(page)

/** To the sign-in page, by way of the first-run slides while those are due. */
export const redirectToLogin = (): boolean => openSignIn(!isLoggedIn() && isOnboardingDue() ? ONBOARDING_PAGE : LOGIN_PAGE)

/** Leads to the sign-in whoever wants to go on reading a page afterwards. From the tabs they enter the app anew. */
export function signInFrom(page?: Page, open: () => boolean = redirectToLogin): void {
  readPage = page?.window.isQuit ? undefined : page
  open()
}

/** The place of the page that waits below the sign-in; -1 where none does. */
const waitingAt = (): number =>
  openPages().findLastIndex((page, i, pages) => isInUse(page) && pages.slice(i + 1).some(({ route }) => isForSignIn(route)))

/** Asks a newcomer something in place of the sign-in page; what they were writing or reading waits below. */
export const goOnAfterSignIn = (page: string): boolean => (waitingAt() >= 0 && replacePage(page)) || relaunch(page)

/** Leads whoever has just signed in back to what they were writing or reading; false if that was nothing. */
export function returnToDraft(): boolean {
  const place = waitingAt()
  readPage = undefined
  if (place < 0) return false
  goBack(openPages().length - 1 - place)
  // A notification may have opened the page over an earlier sign-in.
  const signIns = openPages().findIndex(({ route }) => !isForSignIn(route))
  if (signIns > 0) closeLowest(signIns)
  return true
}

// What somebody else was writing here is not for the next user to send.
onOtherUser(() => {
  const count = writingAt() + 1
  if (count) void (closeLowest(count) || relaunch(HOME_PAGE))
})

/** Back to a page that lies somewhere below; else it takes the place of the one in front. */
export function returnTo(path: string): boolean {
  const wanted = parsePageUrl(path).route
  const above = openPages()
    .toReversed()
    .findIndex(({ route }) => route === wanted)
  return above > 0 ? goBack(above) : replacePage(path)
}

/** Shows a web page inside the app; where that fails, the user gets its address to take along. Other addresses open nothing. */
export async function openLinkInWebView(address: string): Promise<void> {
  if (!webAddressOf(address) || openPage(pageUrl('/packageCore/pages/webview/main', { url: address }))) return
  await copyForUser(address, '链接已复制')
}
