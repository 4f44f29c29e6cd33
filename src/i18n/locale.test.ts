import KitLocale from 'vant/es/locale/index.mjs'
import { expect, test } from 'vitest'
import { setLocale } from '.'

test('the words of pickers and dialogs, and the voice that reads them, follow the language there and back', async () => {
  const confirmWord = () => KitLocale.messages().confirm
  const chinese = confirmWord()
  await setLocale('en-US')
  expect([confirmWord(), document.documentElement.lang]).toEqual(['Confirm', 'en-US'])
  await setLocale('zh-CN')
  expect([confirmWord(), document.documentElement.lang]).toEqual([chinese, 'zh-CN'])
})
