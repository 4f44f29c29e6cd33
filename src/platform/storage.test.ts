import { afterEach, expect, test, vi } from 'vitest'
import { storage } from './storage'

class FullStore {
  [key: string]: unknown
  token = '"old"'
  getItem(key: string) {
    return this[key] ?? null
  }
  setItem() {
    throw new DOMException('', 'QuotaExceededError')
  }
  removeItem(key: string) {
    delete this[key]
  }
}

afterEach(() => void vi.unstubAllGlobals())

test('what can be fetched again makes room for what cannot', () => {
  const store = new FullStore()
  store.setItem = function (key?: string, text?: string) {
    if ('chats_1' in this) throw new DOMException('', 'QuotaExceededError')
    this[key!] = text
  }
  vi.stubGlobal('localStorage', Object.assign(store, { chats_1: '[]' }))
  storage.mayDrop('chats')
  expect(storage.set('order', 'P')).toBe(true)
  expect([storage.get('chats_1'), storage.get('token'), store.order]).toEqual([undefined, 'old', '"P"'])
})

test('what finds no room is there until the app is closed, and forgotten like everything else', () => {
  vi.stubGlobal('localStorage', new FullStore())
  expect([storage.set('token', 'new'), storage.set('question', 'why')]).toEqual([false, false])
  expect([storage.get('token'), storage.get('question'), storage.keys().sort()]).toEqual(['new', 'why', ['question', 'token']])
  for (const key of storage.keys()) storage.remove(key)
  expect([storage.get('token'), storage.get('question'), storage.keys()]).toEqual([undefined, undefined, []])

  storage.set('token', 'newer')
  vi.unstubAllGlobals()
  expect([storage.set('token', 'newest'), storage.get('token')]).toEqual([true, 'newest'])
})
