import { createApp, h, nextTick } from 'vue'
import { expect, test, vi } from 'vitest'
import LongList from './LongList.vue'

test.each([20, 51, 59, 60, 205])('the last of %s rows is drawn when its place is on the screen', async count => {
  const rows = Array.from({ length: count }, (_, id) => ({ id }))
  const box = document.createElement('div')
  const app = createApp(() =>
    h(LongList, { rows }, { default: ({ row }: { row: object }) => h('p', (row as { id: number }).id) }),
  )
  app.mount(box)
  vi.spyOn(box.firstElementChild!, 'getBoundingClientRect').mockReturnValue(new DOMRect(0, 800 - count * 64, 390, count * 64))
  dispatchEvent(new Event('scroll'))
  await nextTick()
  const drawn = [...box.querySelectorAll('p')].map(row => Number(row.textContent))
  expect(drawn.at(-1)).toBe(count - 1)
  expect(drawn[0]).toBeLessThanOrEqual(Math.max(0, count - 800 / 64))
  app.unmount()
})
