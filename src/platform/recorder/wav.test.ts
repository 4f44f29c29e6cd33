import { expect, test } from 'vitest'
import { buildWavFile } from './wav'

test('the header tells players what follows', () => {
  const file = buildWavFile([Uint8Array.of(1, 2).buffer, new ArrayBuffer(0), Uint8Array.of(3, 4).buffer])
  const words = new Uint32Array(file)
  expect(new TextDecoder().decode(file.slice(0, 4))).toBe('RIFF')
  expect(new TextDecoder().decode(file.slice(8, 16))).toBe('WAVEfmt ')
  expect(new TextDecoder().decode(file.slice(36, 40))).toBe('data')
  // Sizes, then PCM in one channel, samples and bytes a second, and 16 bits in steps of two bytes.
  expect([words[1], words[4], words[5], words[6], words[7], words[8], words[10]]).toEqual([
    40, 16, 0x1_0001, 16_000, 32_000, 0x10_0002, 4,
  ])
  expect([...new Uint8Array(file, 44)]).toEqual([1, 2, 3, 4])
})
