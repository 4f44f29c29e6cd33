import { createApp } from 'vue'
import './styles/tokens.css'
import App from './app/App.vue'
import { launchApp } from './app/lifecycle'
import { applyPageTitle } from './core/pageTitles'
import { PAGE_ROUTES, PAGE_SWITCHES } from './core/routes'
import { session } from './core/session'
import { installToastGuard } from './core/toasts'
import { startLocale, translateText } from './i18n'
import { closeSplash, startApp } from './platform/app'
import { setTextLookUp } from './platform/feedback'
import { useBottomInputKeyboard } from './platform/keyboard'
import { installBrowserHistory, onAnyPageShow, relaunch, setPageRoutes } from './platform/pages'
import { guardTaps } from './platform/taps'
import { followTextSize } from './platform/textSize'

const LOADING_PAGE = 'pages/loading/loading'

installToastGuard()
setTextLookUp(translateText)
useBottomInputKeyboard()
guardTaps()
followTextSize()
setPageRoutes(PAGE_ROUTES, PAGE_SWITCHES)
onAnyPageShow(applyPageTitle)
// The loading page knows itself when it can be seen; a link may open another before that one is there.
onAnyPageShow(({ route }) => route === LOADING_PAGE || closeSplash())
// Not awaited here: WebKit would run the files of later pages before those that they import.
void startLocale().then(() => {
  relaunch(LOADING_PAGE)
  installBrowserHistory(() => session.accountId)

  const app = createApp(App)
  app.config.globalProperties.$t = translateText
  // Whoever is not signed in is on their first page before anything is drawn.
  launchApp()
  startApp()
  app.mount('#app')
})
