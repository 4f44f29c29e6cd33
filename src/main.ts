import { createApp } from 'vue'
import './styles/tokens.css'
import App from './app/App.vue'
import { launchApp } from './app/lifecycle'
import { applyPageTitle } from './core/pageTitles'
import { PAGE_ROUTES } from './core/routes'
import { installToastGuard } from './core/toasts'
import { startLocale, translateText } from './i18n'
import { installBrowserHistory, onAnyPageShow, relaunch, setPageRoutes } from './platform/pages'

installToastGuard()
setPageRoutes(PAGE_ROUTES)
onAnyPageShow(applyPageTitle)
await startLocale()
relaunch('pages/loading/loading')
installBrowserHistory()

const app = createApp(App)
app.config.globalProperties.$t = translateText
app.mount('#app')
launchApp()
