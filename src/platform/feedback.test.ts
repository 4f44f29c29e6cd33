import { expect, test, vi } from 'vitest'
import { chooseAction, confirm, showOverlay, shownOverlay } from './feedback'
import { currentRoute, goBack, openPage, openPages, pressBack, relaunch, setPageRoutes } from './pages'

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

test('an overlay covers its own page alone, takes the back press, and offers whoever has waited long to stop', () => {
  vi.useFakeTimers()
  relaunch('home')
  openPage('form')
  const stop = vi.fn()
  const end = showOverlay('提交中', stop, 'offersToStop')
  openPage('form')
  expect(shownOverlay.value).toBeUndefined()
  pressBack()
  expect([shownOverlay.value?.text, shownOverlay.value?.offersToStop]).toEqual(['提交中', false])
  pressBack()
  expect([openPages().length, shownOverlay.value?.offersToStop, stop.mock.calls.length]).toEqual([2, true, 0])
  pressBack()
  expect([openPages().length, stop.mock.calls.length]).toEqual([2, 1])
  end()

  const endNext = showOverlay('加载中', stop, 'stops')
  vi.advanceTimersByTime(15_000)
  expect(shownOverlay.value?.offersToStop).toBe(true)
  endNext()
  pressBack()
  expect(currentRoute()).toBe('home')
  vi.useRealTimers()
})
