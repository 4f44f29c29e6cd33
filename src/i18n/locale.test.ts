import { Locale as KitLocale } from 'vant'
import { expect, test } from 'vitest'
import { setLocale } from '.'

test('the words of pickers and dialogs follow the language there and back', async () => {
  const confirmWord = () => KitLocale.messages().confirm
  const chinese = confirmWord()
  await setLocale('en-US')
  expect(confirmWord()).toBe('Confirm')
  await setLocale('zh-CN')
  expect(confirmWord()).toBe(chinese)
})
