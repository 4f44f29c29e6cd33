import { expect, test, vi } from 'vitest'
import { chooseAction, confirm, showOverlay, shownOverlay } from './feedback'
import { goBack, openPage, relaunch, setPageRoutes } from './pages'

setPageRoutes([{ path: 'home', isTabBar: true, isQuit: true }, { path: 'form' }])

test('a question ends with its page, and with the next one', async () => {
  relaunch('form')
  const first = confirm({ text: '放弃修改？' })
  const second = confirm({ text: '存草稿？', mustAnswer: true })
  expect(await first).toBeUndefined()
  openPage('form')
  expect(await second).toBeUndefined()
  const choice = chooseAction(['复制'])
  goBack()
  expect(await choice).toBe('cancelled')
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
