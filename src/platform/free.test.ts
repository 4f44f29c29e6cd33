import { expect, test, vi } from 'vitest'
import { whenFree } from './free'

test('what opens by itself waits for what the user is writing or asked, and for each other', async () => {
  vi.useFakeTimers()
  const told: string[] = []
  document.body.innerHTML = '<input><div inert><p aria-modal="true"></p></div><p aria-modal="true"></p>'
  document.querySelector('input')!.focus()
  for (const name of ['first', 'second']) void whenFree().then(() => told.push(name))
  await vi.advanceTimersByTimeAsync(1000)
  document.querySelector('input')!.blur()
  await vi.advanceTimersByTimeAsync(1000)
  expect(told).toEqual([])

  const question = document.querySelector('body > p')!
  question.setAttribute('aria-modal', 'false')
  await vi.advanceTimersByTimeAsync(300)
  expect(told).toEqual(['first'])
  await vi.advanceTimersByTimeAsync(300)
  expect(told).toEqual(['first', 'second'])
})
