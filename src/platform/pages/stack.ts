import { computed, shallowReactive } from 'vue'
import { appState, isAppInFront } from '../app'
import { createBus, type Bus } from '../bus'
import { pageUrl, parsePageUrl, type PageQuery } from './address'

/** How a page's window looks and behaves. */
export interface PageWindow {
  /** The page's address without a leading "/". */
  path: string
  titleText?: string
  isTabBar?: boolean
  /** The first page of a launch, and the tabs: a back press leaves the app. */
  isQuit?: boolean
  popGesture?: 'none'
  autoBackButton?: boolean
  /** One button at the right of the system bar; the page hears its press. */
  button?: 'share'
  /** A black system bar with a white title. */
  dark?: boolean
  /** A sheet that slides in from below over the page that opened it. */
  animationType?: 'slide-in-bottom'
  /** What the page takes from a link beside ids: kinds, codes and addresses, never words. All else that a link says is left out. */
  takes?: readonly string[]
  /** Fields of a link that may hold words: the page finds or chooses something by them, and shows only that. */
  finds?: readonly string[]
}

/** Events between a page and the one that opened it; the names are theirs. */
export type PageChannel = Bus<Record<string, unknown>>

interface PageEvents {
  show: void
  hide: void
  scroll: void
  button: void
}

export interface Page {
  readonly id: number
  readonly route: string
  readonly query: PageQuery
  /** A link or a restart has opened it, not the user in the app: what it is asked for waits for their press. */
  readonly isLinked: boolean
  readonly window: PageWindow
  readonly channel?: PageChannel
  readonly events: Bus<PageEvents>
  /** Asked in turn, the newest first, before a back press closes the page; true holds it. `isKey`: it was the phone's own back key. */
  readonly backHandlers: ((isKey: boolean) => boolean)[]
  title: string
  /** Whom or what the page is about, in small below its title. */
  subtitle?: string
  /** Whether something half-written stands here that would be gone with the page. */
  hasDraft?: () => boolean
  /** Whether some field holds text, which may have been typed or loaded. */
  holdsText?: () => boolean
  /** The page's view stands on the screen. */
  ready: boolean
}

/** How the last change moved the screen, for the transition. */
export type PageMove = 'push' | 'back' | 'none'

const state = shallowReactive({
  stack: [] as Page[],
  /** Tab pages visited so far; they stay alive while another tab is in front. */
  tabs: [] as Page[],
  move: 'none' as PageMove,
})

let routes = new Map<string, PageWindow>()
let commonCodes: readonly string[] = []
let nextId = 1

const pageShown = createBus<{ show: Page; change: void }>()

/** Calls back whenever any page comes to the front. */
export const onAnyPageShow = (listener: (page: Page) => void): (() => void) => pageShown.on('show', listener)
export const onStackChange = (listener: () => void): (() => void) => pageShown.on('change', listener)

/** Calls back once, when the page in front gives way to another. Call the answer to forget it. */
export function onceLeft(run: () => void): () => void {
  const page = currentPage()
  const forget = onStackChange(() => {
    if (currentPage() === page) return
    forget()
    run()
  })
  return forget
}

export const openPages = (): readonly Page[] => state.stack
export const currentPage = (): Page | undefined => state.stack.at(-1)
/** The bare route of the page in front, empty when none is open. */
export const currentRoute = (): string => currentPage()?.route ?? ''
export const lastMove = (): PageMove => state.move
/** Every page that is alive, in drawing order: sleeping tabs first, then the stack. */
export const livingPages = computed(() => [...state.tabs.filter(tab => !state.stack.includes(tab)), ...state.stack])

/** `codes`: what a link may tell every page in a short code, such as which part of it to open. */
export function setPageRoutes(table: readonly PageWindow[], codes: readonly string[] = []): void {
  routes = new Map(table.map(route => [route.path, route]))
  commonCodes = codes
}

interface Opening {
  channel?: PageChannel
  isLinked?: boolean
  isOwn?: boolean
}

/** Codes, and web addresses, in which the name of a file may be Chinese. */
const CODE = /^([!-~]*|https?:\/\/\S*)$/
const SHORT_CODE = /^\w{1,24}$/

/** What somebody outside the app may tell a page. */
function takenFrom(query: PageQuery, { takes = [], finds = [] }: PageWindow): PageQuery {
  const isTaken = ([name, value]: [string, string]) =>
    finds.includes(name) ||
    (commonCodes.includes(name) && SHORT_CODE.test(value)) ||
    ((/id$/i.test(name) || takes.includes(name)) && CODE.test(value))
  return Object.fromEntries(Object.entries(query).filter(isTaken))
}

function createPage(url: string, { channel, isLinked = false, isOwn = !isLinked }: Opening = {}): Page | undefined {
  const { route, query } = parsePageUrl(url)
  const window = routes.get(route)
  if (!window) return undefined
  return shallowReactive({
    id: nextId++,
    route,
    query: isOwn ? query : takenFrom(query, window),
    isLinked,
    window,
    channel,
    events: createBus<PageEvents>(),
    backHandlers: [],
    title: window.titleText ?? '',
    ready: false,
  })
}

function apply(stack: Page[], move: PageMove, tabs = state.tabs): true {
  state.move = move
  state.stack = stack
  state.tabs = tabs
  pageShown.emit('change')
  // Several changes in one step (push and back, say) show and hide no page in between.
  queueMicrotask(settle)
  return true
}

const putOnTop = (page?: Page): boolean => !!page && !page.window.isTabBar && apply([...state.stack, page], 'push')
const putAlone = (page?: Page): boolean => !!page && apply([page], 'none', page.window.isTabBar ? [page] : [])

/** Puts a page on top. False for an unknown route and for a tab page, which only `switchTab` and `relaunch` open. */
export const openPage = (url: string, channel?: PageChannel): boolean => putOnTop(createPage(url, { channel }))

/** Puts a page in the place of the one on top. */
export function replacePage(url: string): boolean {
  const page = createPage(url)
  if (!page || page.window.isTabBar) return false
  const left = currentPage()
  return apply(
    [...state.stack.slice(0, -1), page],
    'none',
    state.tabs.filter(tab => tab !== left),
  )
}

/** Closes every page, the tabs included, and opens this one. */
export const relaunch = (url: string): boolean => putAlone(createPage(url))

/**
 * Opens an address that comes from outside, a link or a notification, as `openPage` does (`onTop`) or `relaunch`. `isOwn`: the app
 * itself has written it, before it was loaded anew.
 */
export const openLink = (url: string, { onTop = false, isOwn = false } = {}): boolean =>
  (onTop ? putOnTop : putAlone)(createPage(url, { isLinked: true, isOwn }))

/** Brings a tab to the front and closes the pages above the tabs. */
export function switchTab(url: string): boolean {
  const { route } = parsePageUrl(url)
  const living = state.tabs.find(tab => tab.route === route)
  const page = living ?? createPage(pageUrl(route))
  if (!page?.window.isTabBar) return false
  return apply([page], 'none', living ? state.tabs : [...state.tabs, page])
}

/**
 * Closes this many pages, at most down to the first. If that one was opened by a link, it closes too, and the first tab
 * opens in its place. False when there is nothing to close.
 */
export function goBack(count = 1): boolean {
  const { stack } = state
  if (count >= stack.length && !stack[0]?.window.isQuit) {
    const firstTab = [...routes.values()].find(route => route.isTabBar)
    return !!firstTab && relaunch(firstTab.path)
  }
  return stack.length > 1 && apply(stack.slice(0, Math.max(1, stack.length - count)), 'back')
}

/** Closes the lowest of the open pages, this many; those above stay. False when none would. */
export const closeLowest = (count: number): boolean => count < state.stack.length && apply(state.stack.slice(count), 'none', [])

/** Runs something that belongs to a page: at once if it is in front, else when the user comes back to it. Call the answer to forget it. */
export function whenInFront(page: Page, run: () => unknown): () => void {
  if (currentPage() === page) {
    run()
    return () => {}
  }
  const forget = page.events.on('show', () => {
    forget()
    run()
  })
  return forget
}

/** Calls back once a page is closed. */
export function onceClosed(page: Page, run: () => void): void {
  if (!livingPages.value.includes(page)) return run()
  const forget = onStackChange(() => {
    if (livingPages.value.includes(page)) return
    forget()
    run()
  })
}

/** Asked before any page: they belong to what lies over all of them. */
const overlayBackHandlers: Page['backHandlers'] = []

/** Leave `handlers` out for what lies over every page. Call the answer to be asked no more. */
export function addBackHandler(holds: Page['backHandlers'][number], handlers = overlayBackHandlers): () => void {
  handlers.push(holds)
  return () => {
    const place = handlers.indexOf(holds)
    if (place >= 0) handlers.splice(place, 1)
  }
}

/** Has what is open over the page, then the page itself, take a back press: a dialog closes, a form asks. False when nothing did. */
export const offerBackPress = (isKey = false): boolean =>
  [...(currentPage()?.backHandlers ?? []), ...overlayBackHandlers].reverse().some(holds => holds(isKey))

/** What the page's back button and the swipe do: the page may hold them, else it closes. False leaves the app. */
export const pressBack = (): boolean => offerBackPress() || goBack()
/** The same for the phone's back key, and the browser's. */
export const pressBackKey = (): boolean => offerBackPress(true) || goBack()

let shown: Page | undefined
/** Whether the user looks at the page: it is in front, and so is the app. */
export const isShown = (page: Page): boolean => page === shown

function settle(): void {
  const top = currentPage()
  const next = top?.ready && isAppInFront() ? top : undefined
  if (next === shown) return
  const left = shown
  shown = next
  left?.events.emit('hide')
  if (!next) return
  pageShown.emit('show', next)
  next.events.emit('show')
}

export function markPageReady(page: Page): void {
  page.ready = true
  settle()
}

appState.on('show', settle)
appState.on('hide', settle)
