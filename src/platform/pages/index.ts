/** The open pages: a stack above five tabs. Pages are opened by their route, see `PAGE_ROUTES`. */
export { decodeSafely, pageUrl, parsePageUrl, queryText, type PageQuery } from './address'
export { installBrowserHistory, launchOptions } from './browserHistory'
export { closeOnBackPress, onBackPress, onBarButton, onPageHide, onPageScroll, onPageShow, pageKey, usePage } from './hooks'
export {
  addBackHandler,
  closeLowest,
  currentPage,
  currentRoute,
  goBack,
  isShown,
  lastMove,
  livingPages,
  markPageReady,
  onAnyPageShow,
  onceClosed,
  onceLeft,
  openLink,
  openPage,
  openPages,
  pressBack,
  relaunch,
  replacePage,
  setPageRoutes,
  switchTab,
  whenInFront,
  type Page,
  type PageChannel,
  type PageMove,
  type PageWindow,
} from './stack'
