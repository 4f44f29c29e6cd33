import { expect, test } from 'vitest'
import { PcmEncoder } from './pcm'

test.each([8000, 16_000, 44_100, 48_000])('a tone recorded at %i Hz keeps its length and pitch', rate => {
  const tone = Array.from({ length: rate }, (_, i) => Math.sin((2 * Math.PI * 440 * i) / rate))
  const encoder = new PcmEncoder(rate / 16_000)
  // The sound comes in small blocks.
  const samples = Array.from({ length: Math.ceil(rate / 128) }, (_, i) => [
    ...encoder.encode(tone.slice(i * 128, i * 128 + 128)),
  ]).flat()
  expect(Math.abs(samples.length - 16_000)).toBeLessThanOrEqual(1)
  const crossings = samples.filter((sample, i) => i && sample > 0 !== samples[i - 1]! > 0).length
  expect(Math.abs(crossings / 2 - 440)).toBeLessThanOrEqual(1)
  expect(Math.max(...samples)).toBeGreaterThan(0.95 * 0x7fff)
})

test('what is too loud is cut, not turned over', () => {
  expect([...new PcmEncoder(1).encode([2, -2])]).toEqual([0x7fff, -0x7fff])
})
