import { createApp } from 'vue'
import { expect, test } from 'vitest'
import UserAvatar from './UserAvatar.vue'

test.each([
  [{ name: '林知夏' }, '夏'],
  [{ name: 'A friend' }, 'A'],
  [{ name: '🌟小明🌟' }, '🌟'],
  [{ name: '北程科技', square: true }, '北'],
  [{ name: '' }, ''],
])('%j without a picture', (props, character) => {
  const host = document.createElement('div')
  createApp(UserAvatar, props).mount(host)
  expect(host.textContent).toBe(character)
})
