import { SAMPLE_RATE } from './pcm'

/** One file of the pieces of a recording: 16-bit samples behind a header that says so. */
export function buildWavFile(pieces: readonly ArrayBuffer[], sampleRate = SAMPLE_RATE, channels = 1): ArrayBuffer {
  const size = pieces.reduce((sum, { byteLength }) => sum + byteLength, 0)
  const file = new Uint8Array(44 + size)
  const header = new DataView(file.buffer)
  const write = (at: number, text: string) => file.set(new TextEncoder().encode(text), at)
  write(0, 'RIFF')
  header.setUint32(4, 36 + size, true)
  write(8, 'WAVEfmt ')
  header.setUint32(16, 16, true)
  header.setUint16(20, 1, true)
  header.setUint16(22, channels, true)
  header.setUint32(24, sampleRate, true)
  header.setUint32(28, sampleRate * channels * 2, true)
  header.setUint16(32, channels * 2, true)
  header.setUint16(34, 16, true)
  write(36, 'data')
  header.setUint32(40, size, true)
  let end = 44
  for (const piece of pieces) {
    file.set(new Uint8Array(piece), end)
    end += piece.byteLength
  }
  return file.buffer
}
