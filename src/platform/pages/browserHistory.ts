import { pageUrl, parsePageUrl, type PageQuery } from './address'
import { currentPage, goBack, onStackChange, openPage, openPages, pressBack, relaunch, type Page } from './stack'

/** Queries may hold whole records; only short ones stand in the address. */
const LONGEST_ADDRESS = 600

const SILENT_STEP_MS = 1000

/** Every entry that this run of the app wrote carries its run and its depth in the stack. */
const run = Date.now().toString(36)
let depth = 0

/** The depth that the browser's present entry stands for; undefined when this run did not write it. */
function entryDepth(): number | undefined {
  const entry = history.state as { run: string; depth: number } | null
  return entry?.run === run ? entry.depth : undefined
}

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
    const wanted = pages.length - 1
    if (depth > wanted) {
      await new Promise<void>(resolve => {
        arrived = resolve
        // Steps over pages that a web frame opened are silent, and more are needed then.
        setTimeout(resolve, SILENT_STEP_MS)
        history.go(wanted - depth)
      })
      arrived = undefined
      depth = entryDepth() ?? wanted
    } else if (depth < wanted) {
      depth++
      history.pushState({ run, depth }, '', addressOf(pages[depth]!))
    } else {
      const page = currentPage()
      if (page) history.replaceState({ run, depth }, '', addressOf(page))
      break
    }
  }
  working = false
}

/** The user moved through the browser's history or typed an address. */
function onUserMove(): void {
  const before = depth
  const reached = entryDepth()
  if (reached !== undefined && reached < before) {
    depth = reached
    if (before - depth === 1) pressBack()
    else goBack(before - depth)
  } else {
    const address = location.hash.slice(1)
    depth = reached ?? 0
    if (!(reached === before + 1 && openPage(address))) relaunch(address)
  }
  void follow()
}

/** The page and query of the address that the app was opened with; empty at a plain start. */
export function launchOptions(): { path: string; query: PageQuery } {
  const { route, query } = parsePageUrl(location.hash.slice(1))
  return { path: route, query }
}

export function installBrowserHistory(): void {
  onStackChange(() => void follow())
  addEventListener('popstate', () => {
    if (!arrived) return onUserMove()
    arrived()
    arrived = undefined
  })
}
