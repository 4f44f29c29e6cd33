import { createApp, h, ref } from 'vue'
import { expect, test } from 'vitest'
import { translateText } from '@/i18n'
import { currentRoute, openPage, pressBack, relaunch, setPageRoutes } from '@/platform/pages'
import BottomSheet from './BottomSheet.vue'

setPageRoutes([{ path: 'home', isTabBar: true, isQuit: true }, { path: 'form' }])

test.each([true, false])('a back press closes a sheet that may be closed (%s), never the page below it', closable => {
  relaunch('home')
  openPage('form')
  const show = ref(true)
  const app = createApp(() =>
    h(BottomSheet, { title: '选择', closable, show: show.value, 'onUpdate:show': (value?: boolean) => (show.value = !!value) }),
  )
  app.config.globalProperties.$t = translateText
  app.mount(document.createElement('div'))

  pressBack()
  expect([currentRoute(), show.value]).toEqual(['form', !closable])
  app.unmount()
  pressBack()
  expect(currentRoute()).toBe('home')
})
