import { expect, test, vi } from 'vitest'
import { changesIn } from './changes'

test('what the user has changed stays, and all else follows the server', () => {
  const values = { bio: '', knowledge: '' }
  const { follow, isChanged, keep } = changesIn(values)
  follow({ bio: '做陶瓷', knowledge: '旧的' })
  expect(isChanged()).toBe(false)
  values.bio = '做青瓷'
  follow({ bio: '做陶瓷', knowledge: '新的' })
  expect(values).toEqual({ bio: '做青瓷', knowledge: '新的' })
  expect(isChanged()).toBe(true)
  keep()
  follow({ bio: '做白瓷' })
  expect(values).toEqual({ bio: '做白瓷', knowledge: '新的' })
})

test('a choice is kept where there was none before, though another phone has made one since', () => {
  const values: { job?: string } = { job: undefined }
  const { follow, isChanged } = changesIn(values)
  values.job = '茶艺师'
  expect(isChanged()).toBe(false)
  follow({ job: '品鉴师' })
  expect(values.job).toBe('茶艺师')
})

test('what was sent without an answer can be taken back', async () => {
  const values = { isVisible: true, photos: ['店'] }
  const { follow, send } = changesIn(values, ['photos'])
  Object.assign(values, { isVisible: false, photos: ['店', '窑'] })
  await send(() => Promise.reject(new Error('no answer'))).catch(() => undefined)
  Object.assign(values, { isVisible: true, photos: ['店'] })
  follow({ isVisible: false, photos: ['店', '窑'] })
  expect(values).toEqual({ isVisible: true, photos: ['店'] })
})

test.each([
  ['added on both phones', ['店', '窑'], ['店', '展'], ['店', '窑', '展']],
  ['removed there, added here', ['店', '窑'], [], ['窑']],
  ['removed here, added there', [], ['店', '展'], ['展']],
  ['the same on both phones', ['店', '窑'], ['店', '窑'], ['店', '窑']],
])('each entry of a list is a change of its own: %s', (_, own, now, joined) => {
  const values = { photos: ['店'] }
  const { follow } = changesIn(values, ['photos'])
  values.photos = own
  follow({ photos: now })
  expect(values.photos).toEqual(joined)
})

test.each([
  ['was taken', () => Promise.resolve(), '青瓷', false],
  ['was refused', () => Promise.reject({ code: 500 }), '陶瓷', false],
  ['had no answer', () => Promise.reject(new Error('no answer')), '陶瓷', true],
])('what %s is compared with %s', async (_, request, now, isChanged) => {
  const values = { bio: '陶瓷' }
  const changes = changesIn(values)
  values.bio = '青瓷'
  await changes.send(request).catch(() => undefined)
  values.bio = now
  expect(changes.isChanged()).toBe(isChanged)
})

test('nothing goes out for whoever has given up while the record was read again', async () => {
  const values = { bio: '陶瓷' }
  const changes = changesIn(values)
  values.bio = '青'
  const stopping = new AbortController()
  const load = async () => (stopping.abort(), { bio: '白瓷' })
  const send = vi.fn()
  await expect(changes.save({ record: 'profile', load, send, stopped: stopping.signal })).rejects.toBeTruthy()
  expect([send.mock.calls.length, values.bio]).toEqual([0, '青'])
})
