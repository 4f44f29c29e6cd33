import { expect, test } from 'vitest'
import { confirm } from './feedback'
import { currentRoute, openPage, pressBack, relaunch, setPageRoutes } from './pages'

setPageRoutes([{ path: 'home', isTabBar: true, isQuit: true }, { path: 'form' }])

test('a back press answers the dialog and leaves the page below alone', async () => {
  relaunch('home')
  openPage('form')
  const first = confirm({ text: '放弃修改？' })
  const second = confirm({ text: '请升级', cancelText: false })
  expect(await first).toBeUndefined()
  pressBack()
  expect(currentRoute()).toBe('form')

  const third = confirm({ text: '放弃修改？' })
  expect(await second).toBeUndefined()
  pressBack()
  expect(await third).toBe(false)
  expect(currentRoute()).toBe('form')

  const fourth = confirm({ text: '存草稿？', mustAnswer: true })
  pressBack()
  void confirm({})
  expect(await fourth).toBeUndefined()
  pressBack()
  pressBack()
  expect(currentRoute()).toBe('home')
})
