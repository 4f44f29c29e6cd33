import { createApp } from 'vue'
import { afterEach, expect, test } from 'vitest'
import { setLocale, simplifiedText, translateText } from '@/i18n'
import AgreementLine from './AgreementLine.vue'

afterEach(() => setLocale('zh-CN'))

test('on a page that stays in Simplified Chinese, no word of it is in another language', async () => {
  await setLocale('en-US')
  const app = createApp(AgreementLine, { translate: simplifiedText })
  app.config.globalProperties.$t = translateText
  const host = document.createElement('div')
  app.mount(host)
  expect(host.textContent).not.toMatch(/[a-z]/i)
})
