import { shellPlugin } from '../native/shell'
import { pageUrl, parsePageUrl, type PageQuery } from './address'
import { currentPage, goBack, offerBackPress, onStackChange, openLink, openPages, pressBack, type Page } from './stack'

/** Queries may hold whole records; only short ones stand in the address. */
const LONGEST_ADDRESS = 600

const SILENT_STEP_MS = 1000

/** The place of the browser's present entry among those of the app. Entry 0 lies below the first page: it brings every back press to the app. */
let place = 0
/** The place of the stack's first page. The entries before it are pages from before a reload or a typed address. */
let first = 1

const entryPlace = (): number | undefined => (history.state as { place: number } | null)?.place

let working = false
let arrived: (() => void) | undefined

function addressOf({ route, query }: Page): string {
  const full = `#${pageUrl(route, query)}`
  return full.length > LONGEST_ADDRESS ? `#/${route}` : full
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
      place = entryPlace() ?? wanted
    } else if (place < wanted) {
      place++
      history.pushState({ place }, '', addressOf(pages[place - first]!))
    } else {
      const page = currentPage()
      if (page) history.replaceState({ place }, '', addressOf(page))
      break
    }
  }
  working = false
}

function leaveApp(): void {
  const leave = shellPlugin<() => void>('leaveApp') ?? (() => history.back())
  leave()
  // The app is still there when nothing was open before it, and when the user comes back.
  setTimeout(follow, SILENT_STEP_MS)
}

/** The user moved through the browser's history or typed an address. */
function onUserMove(): void {
  const page = currentPage()
  const address = location.hash.slice(1)
  const before = place
  const reached = entryPlace()
  place = reached ?? before + 1
  if (place === 0) {
    first = 1
    if (!pressBack()) return leaveApp()
  } else if (place > before) {
    if (!(reached && openLink(address, { onTop: true })) && openLink(address)) first = place
  } else if (place >= first) {
    if (before - place === 1) pressBack()
    else goBack(before - place)
  } else {
    if (!offerBackPress()) openLink(address)
    if (currentPage() !== page) first = place
  }
  void follow()
}

/** The page and query of the address that the app was opened with; empty at a plain start. */
export function launchOptions(): { path: string; query: PageQuery } {
  const { route, query } = parsePageUrl(location.hash.slice(1))
  return { path: route, query }
}

export function installBrowserHistory(): void {
  place = entryPlace() ?? 0
  first = Math.max(1, place)
  history.replaceState({ place }, '')
  onStackChange(() => void follow())
  addEventListener('popstate', () => {
    if (!arrived) return onUserMove()
    arrived()
    arrived = undefined
  })
}
