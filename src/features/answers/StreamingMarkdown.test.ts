/*
 * Mounts the component on a detached element and drives it by changing its props and moving a fake
 * clock. The tests compare the text after each step, with and without the typewriter, and collect
 * the keys that it reports when it has caught up.
 */
import { createApp, h, nextTick, reactive } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import StreamingMarkdown from './StreamingMarkdown.vue'

// Only frames and the performance clock are faked; promises stay real, so nextTick still resolves.
beforeEach(() => void vi.useFakeTimers({ toFake: ['requestAnimationFrame', 'cancelAnimationFrame', 'performance'] }))
afterEach(() => void vi.useRealTimers())

function show(given: InstanceType<typeof StreamingMarkdown>['$props']) {
  const props = reactive(given)
  const finished: string[] = []
  const host = document.createElement('div')
  const app = createApp({
    render: () => h(StreamingMarkdown, { ...props, onTypewriterComplete: (key: string) => finished.push(key) }),
  })
  app.mount(host)
  // Waits for Vue to render but moves no time, so what shows afterwards was drawn without a frame.
  const set = async (change: typeof given) => {
    Object.assign(props, change)
    await nextTick()
  }
  const pass = async (milliseconds: number) => {
    vi.advanceTimersByTime(milliseconds)
    await nextTick()
  }
  return { set, pass, finished, text: () => host.textContent, app, host }
}

test('the typewriter starts at the first letter, never cuts one, and tells once when it has caught up', async () => {
  const view = show({ content: '好👍的', typewriter: true, typewriterKey: 'result' })
  // Holds the view before the first frame too, which must be empty. The thumb is two UTF-16 units,
  // so half of it would show up as one more entry.
  const seen = new Set([view.text()])
  for (let i = 0; i < 10; i++) {
    await view.pass(16)
    seen.add(view.text())
  }
  expect([...seen]).toEqual(['', '好', '好👍', '好👍的'])
  // All letters are out, but more may come: the end is told only once it is requested.
  expect(view.finished).toEqual([])
  await view.set({ finishRequested: true })
  expect(view.finished).toEqual(['result'])

  // Also behind the end of the stream, what comes is typed, and reported anew.
  await view.set({ streaming: false, content: '好👍的。完' })
  expect(view.text()).toBe('好👍的')
  await view.pass(100)
  expect(view.text()).toBe('好👍的。完')
  expect(view.finished).toEqual(['result', 'result'])
})

test('the typewriter keeps up with a fast answer and shows a replaced one at once', async () => {
  const view = show({ content: '字'.repeat(6000), typewriter: true })
  // 6500 ms are about 406 frames of 16 ms, so some 15 letters a frame are needed to finish in
  // time.
  await view.pass(6500)
  expect(view.text()).toHaveLength(6000)
  await view.set({ content: '请求超时' })
  await view.pass(20)
  expect(view.text()).toBe('请求超时')
})

test('without the typewriter a growing text is drawn once a frame, and nothing after it was cleared', async () => {
  const view = show({ content: '一' })
  expect(view.text()).toBe('一')
  await view.set({ content: '一二' })
  expect(view.text()).toBe('一')
  await view.pass(16)
  expect(view.text()).toBe('一二')
  await view.set({ content: '一二三' })
  // Cleared while a frame is still due, which must not bring the old text back.
  await view.set({ content: '' })
  await view.pass(50)
  expect(view.host.querySelector('div')).toBeNull()
  await view.set({ content: '完整的文字', streaming: false })
  expect(view.text()).toBe('完整的文字')
})
