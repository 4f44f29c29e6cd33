import { expect, test, vi } from 'vitest'
import { pressByKeys } from './press'

pressByKeys()

test.each([
  ['<p role="button" tabindex="0"></p>', 'Enter', 0],
  ['<p role="checkbox" tabindex="0"></p>', ' ', 0],
  ['<p role="tab" tabindex="0"></p><p role="tab" tabindex="-1"></p>', 'ArrowRight', 1],
  ['<p role="tab" tabindex="0"></p><i></i>', 'ArrowRight', undefined],
  ['<p role="option" tabindex="0"></p><p role="option" tabindex="-1"></p>', 'ArrowDown', 1],
  ['<p role="button" tabindex="0"></p>', 'a', undefined],
  // The browser presses its own by itself, and a field takes what is typed.
  ['<button></button>', 'Enter', undefined],
  ['<p role="button" tabindex="0"><input></p>', ' ', undefined],
])('in %s the key "%s" presses %s', (html, key, place) => {
  document.body.innerHTML = html
  const pressed = vi.fn()
  const controls = [...document.body.children]
  for (const [i, control] of controls.entries()) control.addEventListener('click', () => pressed(i))
  const target = document.querySelector('input') ?? controls[0]!
  target.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }))
  expect(pressed.mock.calls).toEqual(place === undefined ? [] : [[place]])
})

test('the arrows lead through a menu without choosing', () => {
  document.body.innerHTML = '<ul role="menu" tabindex="0"><li tabindex="-1">a</li><li tabindex="-1">b</li></ul>'
  document.querySelector('ul')!.focus()
  const seen = ['ArrowDown', 'ArrowDown', 'ArrowUp'].map(key => {
    document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }))
    return document.activeElement!.textContent
  })
  expect(seen).toEqual(['a', 'b', 'a'])
})

test('the keys stay in a sheet until it is closed', async () => {
  document.body.innerHTML = '<div aria-modal="true" tabindex="-1"><input></div><input id="below">'
  const tab = () => {
    document.querySelector('input')!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Tab', bubbles: true }))
    document.querySelector<HTMLElement>('#below')!.focus()
  }
  tab()
  await vi.waitFor(() => expect(document.activeElement).toBe(document.body.firstChild))
  document.body.firstElementChild!.removeAttribute('aria-modal')
  tab()
  await new Promise(resolve => setTimeout(resolve))
  expect(document.activeElement?.id).toBe('below')
})
