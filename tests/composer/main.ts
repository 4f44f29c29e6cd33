import { createApp } from 'vue'
import '@/styles/tokens.css'
import '@/styles/widgets.css'
import { startLocale, translateText } from '@/i18n'
import { useBottomInputKeyboard } from '@/platform/keyboard'
import { relaunch, setPageRoutes } from '@/platform/pages'
import { guardTaps } from '@/platform/taps'
import ComposerPage from './ComposerPage.vue'

useBottomInputKeyboard()
guardTaps()
setPageRoutes([{ path: 'composer', titleText: '对话' }])
await startLocale()
relaunch('composer')

/** The address brings the composer's settings. */
const settings = JSON.parse(decodeURIComponent(location.hash.slice(1)) || '{}')
const app = createApp(ComposerPage, { settings })
app.config.globalProperties.$t = translateText
app.mount('#app')
