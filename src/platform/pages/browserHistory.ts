import { isIosDevice } from '../device'
import { shellPlugin } from '../native/shell'
import { pageUrl, parsePageUrl, type PageQuery } from './address'
import { currentPage, goBack, offerBackPress, onStackChange, openLink, openPages, pressBackKey, type Page } from './stack'

/** Queries may hold whole records; only short ones are shown in the address. */
const LONGEST_ADDRESS = 600

const SILENT_STEP_MS = 1000

/** The place of the browser's present entry among those of the app. Entry 0 lies below the first page: it brings every back press to the app. */
let place = 0
/** The place of the stack's first page. The entries before it are pages from before a reload or a typed address. */
let first = 1

/** What an entry remembers; one that the user has typed remembers nothing. `isRenewed`: the same place has another one above it. */
const entry = () => history.state as { place: number; address?: string; user?: string; isRenewed?: boolean } | null
const entryAddress = (): string => entry()?.address ?? location.hash.slice(1)
/** Whether the app has written the address, and not the user or a link. */
const isOwn = (): boolean => !!entry()?.address

/** The id of whoever is signed in; empty for a visitor. */
let currentUser = () => ''
/** The browser still leads to the pages of an earlier user, whose addresses tell what they have read and written. */
function isOfAnother(): boolean {
  const [user, owner] = [currentUser(), entry()?.user]
  return !!user && !!owner && owner !== user
}

let working = false
let arrived: (() => void) | undefined

/**
 * Whether the present entry may have been made while nobody touched the app. The back press of an iPhone passes such entries by, and
 * with them the app, whatever is open or unsaved there.
 */
let isPassedBy = true

/** With the user's next press the entry is made again. */
function renewEntry(): void {
  if (!isPassedBy || !place || working) return
  isPassedBy = false
  history.replaceState({ ...entry(), isRenewed: true }, '')
  history.pushState({ ...entry(), isRenewed: false }, '')
}

function write(change: 'pushState' | 'replaceState', { route, query }: Page): void {
  const address = pageUrl(route, query)
  history[change]({ place, address, user: currentUser() }, '', `#${address.length > LONGEST_ADDRESS ? `/${route}` : address}`)
  if (change === 'pushState') isPassedBy = !navigator.userActivation.isActive
}

/** Brings the browser's history into line with the stack, however many changes came meanwhile. */
async function follow(): Promise<void> {
  if (working) return
  working = true
  await Promise.resolve()
  for (;;) {
    const pages = openPages()
    const wanted = first + pages.length - 1
    if (place > wanted) {
      await new Promise<void>(resolve => {
        arrived = resolve
        // Steps over pages that a web frame opened are silent, and more are needed then.
        setTimeout(resolve, SILENT_STEP_MS)
        history.go(wanted - place)
      })
      arrived = undefined
      place = entry()?.place ?? wanted
    } else if (place < wanted) {
      place++
      write('pushState', pages[place - first]!)
    } else {
      const page = currentPage()
      if (page) write('replaceState', page)
      break
    }
  }
  working = false
}

function leaveApp(): void {
  const leave = shellPlugin('leaveApp') ?? (() => history.back())
  leave()
  // The app is still there when nothing was open before it, and when the user comes back.
  setTimeout(follow, SILENT_STEP_MS)
}

/** The user moved through the browser's history or typed an address. */
function onUserMove(): void {
  const page = currentPage()
  const address = isOfAnother() ? '' : entryAddress()
  const before = place
  const reached = entry()?.place
  if (reached === before && entry()!.isRenewed) {
    isPassedBy = true
    if (!pressBackKey()) return leaveApp()
    return void follow()
  }
  place = reached ?? before + 1
  if (place === 0 || (place < first && isOfAnother())) {
    first = place + 1
    if (!pressBackKey()) return leaveApp()
  } else if (place > before) {
    // A typed address, or a tab, opens alone.
    const isOnTop = !!reached && openLink(address, { onTop: true, isOwn: isOwn() })
    if (!isOnTop && openLink(address, { isOwn: isOwn() })) first = place
  } else if (place >= first) {
    if (!offerBackPress(true)) goBack(before - place)
  } else {
    if (!offerBackPress(true)) openLink(address, { isOwn: isOwn() })
    // A page that holds the press stays, above the entry that was reached.
    first = currentPage() === page ? place + 1 : place
  }
  void follow()
}

/** The page and query of the address that the app was opened with; empty at a plain start. */
export function launchOptions(): { path: string; query: PageQuery; isOwn: boolean } {
  const { route, query } = parsePageUrl(entryAddress())
  return { path: route, query, isOwn: isOwn() }
}

export function installBrowserHistory(user = currentUser): void {
  currentUser = user
  place = entry()?.place ?? 0
  first = Math.max(1, place)
  history.replaceState({ ...entry(), place }, '')
  onStackChange(() => void follow())
  if (isIosDevice()) addEventListener('click', renewEntry, true)
  addEventListener('popstate', () => {
    if (!arrived) return onUserMove()
    arrived()
    arrived = undefined
  })
}
