import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { onLongPress } from './longPress'

const held = vi.fn()
const tapped = vi.fn()
const message = document.createElement('div')
message.onpointerdown = event => onLongPress(event, held)
message.onclick = tapped

const send = (type: string, x = 100, y = 200) =>
  message.dispatchEvent(new PointerEvent(type, { clientX: x, clientY: y, isPrimary: true, bubbles: true, cancelable: true }))

beforeEach(() => {
  document.body.append(message)
  vi.useFakeTimers()
  vi.clearAllMocks()
})
afterEach(() => void vi.useRealTimers())

test('a finger that rests is a long press, and its tap opens nothing', () => {
  send('pointerdown')
  send('pointermove', 114, 186)
  // Beside the message, something else moves on.
  const other = document.body.appendChild(document.createElement('div'))
  other.dispatchEvent(new Event('scroll'))
  vi.advanceTimersByTime(499)
  expect(held).not.toHaveBeenCalled()
  vi.advanceTimersByTime(1)
  expect(held).toHaveBeenCalledExactlyOnceWith({ x: 100, y: 200 })
  // The phone's menu may come after the callback.
  expect(send('contextmenu')).toBe(false)
  send('pointerup')
  send('click')
  expect(tapped).not.toHaveBeenCalled()

  send('pointerdown')
  send('pointerup')
  send('click')
  expect(tapped).toHaveBeenCalledOnce()
  expect(send('contextmenu')).toBe(true)
})

test.each([
  ['moves away', () => send('pointermove', 115)],
  ['lifts', () => send('pointerup')],
  ['scrolls', () => send('scroll')],
  ['presses what goes away', () => message.remove()],
])('a finger that %s is none', (_, interrupt) => {
  send('pointerdown')
  interrupt()
  vi.advanceTimersByTime(1000)
  expect(held).not.toHaveBeenCalled()
})
