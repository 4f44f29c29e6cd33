import { beforeEach, expect, test } from 'vitest'
import { startApp } from '../app'
import {
  currentPage,
  currentRoute,
  goBack,
  livingPages,
  markPageReady,
  onAnyPageShow,
  openPage,
  openPages,
  pageUrl,
  pressBack,
  relaunch,
  replacePage,
  setPageRoutes,
  switchTab,
} from '.'

setPageRoutes([
  { path: 'home', isTabBar: true, isQuit: true },
  { path: 'my', isTabBar: true, isQuit: true },
  { path: 'item' },
  { path: 'edit' },
])
startApp()

const routes = () => openPages().map(page => page.route)

beforeEach(() => void relaunch('home'))

test('what a navigation may open', () => {
  expect([openPage('nowhere'), openPage('my'), replacePage('my'), switchTab('item'), goBack()]).toEqual([
    false,
    false,
    false,
    false,
    false,
  ])
  expect(routes()).toEqual(['home'])
  expect([openPage('/item?id=1'), openPage('/item?id=2'), replacePage('edit'), openPage('item'), goBack(2)]).not.toContain(false)
  expect(routes()).toEqual(['home', 'item'])
})

test('a query holds any text and arrives as it was', () => {
  const query = { name: '50% 以上 & "更多"?=#', record: JSON.stringify({ a: [1] }), none: undefined, zero: 0 }
  openPage(pageUrl('item', query))
  expect(currentPage()?.query).toEqual({ name: query.name, record: query.record, zero: '0' })
  openPage('item?name=50%')
  expect(currentPage()?.query).toEqual({ name: '50%' })
})

test('tabs live on behind each other, until a relaunch', () => {
  const home = currentPage()
  switchTab('my')
  openPage('item')
  switchTab('home')
  expect(currentPage()).toBe(home)
  expect(livingPages.value.map(page => page.route)).toEqual(['my', 'home'])
  relaunch('item')
  expect(livingPages.value.map(page => page.route)).toEqual(['item'])
})

test('a back press may be held; on a linked page it leads to the first tab', () => {
  openPage('edit')
  let dirty = true
  currentPage()?.backHandlers.push(() => dirty)
  pressBack()
  expect(currentRoute()).toBe('edit')
  dirty = false
  pressBack()
  expect(currentRoute()).toBe('home')
  for (const leave of [pressBack, goBack, () => openPage('edit') && goBack(2)]) {
    relaunch('item')
    leave()
    expect(routes()).toEqual(['home'])
  }
})

test('a page that opens and closes in one step disturbs nobody', async () => {
  const shown: string[] = []
  onAnyPageShow(page => shown.push(page.route))
  const home = currentPage()!
  home.events.on('hide', () => shown.push('hidden'))
  markPageReady(home)
  openPage('item')
  goBack()
  await Promise.resolve()
  expect(shown).toEqual(['home'])
  openPage('item')
  await Promise.resolve()
  markPageReady(currentPage()!)
  goBack()
  await Promise.resolve()
  expect(shown).toEqual(['home', 'hidden', 'item', 'home'])
})
