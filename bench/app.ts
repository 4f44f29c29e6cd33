import { nextTick } from 'vue'
import '../src/main'
import { goBack, openPage } from '../src/platform/pages'

/** The app, with a handle for the measurements. */
Object.assign(window, {
  async openAndClose(url: string) {
    const start = performance.now()
    openPage(url)
    await nextTick()
    document.body.getBoundingClientRect()
    const opened = performance.now() - start
    goBack()
    await nextTick()
    return opened
  },
  openPage,
})
