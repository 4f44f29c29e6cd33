import { effectScope, nextTick, ref } from 'vue'
import { expect, test, vi } from 'vitest'
import { useTyped } from './useTyped'

test('what is found belongs to the text, whatever comes late or fails', async () => {
  vi.useFakeTimers()
  const asked: Record<string, { resolve(found: string): void; reject(error: unknown): void }> = {}
  const find = (word: string) => new Promise<string>((resolve, reject) => (asked[word] = { resolve, reject }))
  const text = ref('')
  const scope = effectScope()
  const found = scope.run(() => useTyped(() => text.value, find))!
  const type = async (word: string) => {
    text.value = word
    await nextTick()
    await vi.advanceTimersByTimeAsync(300)
  }

  await type('a')
  await type('ab ')
  asked.ab!.resolve('of ab')
  asked.a!.resolve('of a')
  await vi.advanceTimersByTimeAsync(0)
  expect(found.data).toBe('of ab')

  // The same question again keeps its answer, another one does not.
  void found.run()
  asked.ab!.reject({})
  await vi.advanceTimersByTimeAsync(0)
  expect([found.data, found.failed]).toEqual(['of ab', true])
  await type('c')
  asked.c!.reject({})
  await vi.advanceTimersByTimeAsync(0)
  expect([found.data, found.failed]).toEqual([undefined, true])

  await type('d')
  await type('')
  asked.d!.resolve('of d')
  await vi.advanceTimersByTimeAsync(0)
  expect([found.data, found.failed]).toEqual([undefined, false])
  scope.stop()
  vi.useRealTimers()
})
