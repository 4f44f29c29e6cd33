import { crc32, deflateSync } from 'node:zlib'

const [WIDTH, HEIGHT, MARGIN] = [640, 260, 16]
const SURFACE = [0xff, 0xff, 0xff]
const [GAIN, LOSS, LINE] = [
  [0x2b, 0x52, 0xe6],
  [0x8a, 0x92, 0xa3],
  [0xe6, 0xe9, 0xef],
]

function chunk(type: string, data: Buffer): Buffer {
  const body = Buffer.concat([Buffer.from(type), data])
  const [length, check] = [Buffer.alloc(4), Buffer.alloc(4)]
  length.writeUInt32BE(data.length)
  check.writeUInt32BE(crc32(body))
  return Buffer.concat([length, body, check])
}

/** Bars above and below a line, as a picture in base64. */
export function chartPng(values: readonly number[]): string {
  const top = Math.max(0, ...values)
  const scale = (HEIGHT - 2 * MARGIN) / (top - Math.min(0, ...values) || 1)
  const zero = Math.round(MARGIN + top * scale)
  const slot = (WIDTH - 2 * MARGIN) / values.length
  const colourAt = (x: number, y: number): number[] => {
    if (y === zero) return LINE
    const place = (x - MARGIN) / slot
    const value = values[Math.floor(place)]
    if (value === undefined || place % 1 > 0.7) return SURFACE
    const isBar = value > 0 ? y < zero && y >= zero - value * scale : y > zero && y <= zero - value * scale
    return isBar ? (value > 0 ? GAIN : LOSS)! : SURFACE
  }
  const rows = Array.from({ length: HEIGHT }, (_, y) => [0, ...Array.from({ length: WIDTH }, (_, x) => colourAt(x, y)).flat()])
  const header = Buffer.alloc(13)
  header.writeUInt32BE(WIDTH)
  header.writeUInt32BE(HEIGHT, 4)
  header.set([8, 2], 8)
  return Buffer.concat([
    Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]),
    chunk('IHDR', header),
    chunk('IDAT', deflateSync(Buffer.from(rows.flat()))),
    chunk('IEND', Buffer.alloc(0)),
  ]).toString('base64')
}
