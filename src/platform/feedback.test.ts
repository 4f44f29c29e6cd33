import { expect, test, vi } from 'vitest'
import { chooseAction, confirm, showOverlay, shownOverlay, type ConfirmOptions } from './feedback'
import { currentRoute, goBack, openPage, pressBack, relaunch, setPageRoutes } from './pages'

setPageRoutes([{ path: 'home', isTabBar: true, isQuit: true }, { path: 'form' }])

async function ask(options: ConfirmOptions) {
  const answer = confirm(options)
  await vi.dynamicImportSettled()
  return { answer }
}

test('a back press answers the dialog and leaves the page below alone', async () => {
  relaunch('home')
  openPage('form')
  const first = await ask({ text: '放弃修改？' })
  const second = await ask({ text: '请升级', cancelText: false })
  expect(await first.answer).toBeUndefined()
  pressBack()
  expect(currentRoute()).toBe('form')

  const third = await ask({ text: '放弃修改？' })
  expect(await second.answer).toBeUndefined()
  pressBack()
  expect(await third.answer).toBe(false)
  expect(currentRoute()).toBe('form')

  const fourth = await ask({ text: '存草稿？', mustAnswer: true })
  pressBack()
  await ask({})
  expect(await fourth.answer).toBeUndefined()
  pressBack()
  pressBack()
  expect(currentRoute()).toBe('home')
})

test('a question ends with its page', async () => {
  relaunch('form')
  const dialog = await ask({ text: '存草稿？', mustAnswer: true })
  openPage('form')
  expect(await dialog.answer).toBeUndefined()
  const choice = chooseAction(['复制'])
  await vi.dynamicImportSettled()
  goBack()
  expect(await choice).toBe('cancelled')
  pressBack()
  expect(currentRoute()).toBe('home')
})

test('an overlay covers its own page alone, and lets go of whoever has waited long', () => {
  vi.useFakeTimers()
  relaunch('home')
  const end = showOverlay('加载中')
  openPage('form')
  expect(shownOverlay.value).toBeUndefined()
  goBack()
  expect(shownOverlay.value?.text).toBe('加载中')
  vi.advanceTimersByTime(15_000)
  shownOverlay.value!.stop!()
  expect(shownOverlay.value).toBeUndefined()
  end()
  vi.useRealTimers()
})
