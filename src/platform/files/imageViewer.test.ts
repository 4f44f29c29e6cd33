import { nextTick } from 'vue'
import { beforeEach, expect, test } from 'vitest'
import { currentRoute, goBack, openPage, pressBack, relaunch, setPageRoutes } from '../pages'
import { showImages } from '.'

setPageRoutes([{ path: 'home' }, { path: 'item' }])
beforeEach(() => {
  relaunch('home')
  openPage('item')
})

const picture = 'data:image/gif;base64,R0lGODlhAQABAAAAACw='
const viewer = () => document.querySelector('.van-image-preview')

test('pictures that come late do not cover the next page', async () => {
  const opening = showImages([picture])
  goBack()
  await opening
  await nextTick()
  expect(viewer()).toBeNull()
})

test('pictures that a double tap opened close with one back press, and the next leaves the page', async () => {
  await Promise.all([showImages([picture]), showImages([picture])])
  await nextTick()
  expect(viewer()).not.toBeNull()
  for (const route of ['item', 'home']) {
    pressBack()
    await nextTick()
    expect(currentRoute()).toBe(route)
  }
})
