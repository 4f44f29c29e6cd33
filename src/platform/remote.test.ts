import { expect, test } from 'vitest'
import { remote } from './remote'

test('whoever asks a worker that breaks down waits no longer', async () => {
  const worker = Object.assign(new EventTarget(), { postMessage: () => undefined }) as unknown as Worker
  const answer = remote<{ read(): string }>(worker).read()
  worker.dispatchEvent(new Event('error'))
  await expect(answer).rejects.toThrow('No answer')
})
