import { Inflate, unzipSync, zipSync } from 'fflate'

/** An office file that unpacks to more takes all the memory of a phone. */
const MOST_UNPACKED = 200 * 1024 ** 2
/** Texts shrink when they are packed, pictures hardly do; and a text takes many times its size once it is read. */
const MOST_TEXT = 40 * 1024 ** 2
/** How many packed bytes hold 16 MB at most. */
const PIECE = 16 * 1024
/** How files with a password begin, and those of the formats before 2007. */
const OLD_CONTAINER = 0xd0
const DIRECTORY_END = 0x06054b50

/** An office file is a packed folder of texts and pictures. */
export type Parts = Record<string, Uint8Array>

interface PackedPart {
  name: string
  isPacked: boolean
  packed: Uint8Array
  /** What the file says; it may be a lie. */
  unpackedSize: number
}

function packedParts(file: Uint8Array): PackedPart[] {
  const view = new DataView(file.buffer, file.byteOffset, file.byteLength)
  const short = (at: number) => view.getUint16(at, true)
  const long = (at: number) => view.getUint32(at, true)
  const parts: PackedPart[] = []
  let end = file.length - 22
  while (end > 0 && long(end) !== DIRECTORY_END) end--
  let entry = end > 0 ? long(end + 16) : 0
  unzipSync(file, {
    filter({ name, compression, size, originalSize }) {
      const part = long(entry + 42)
      const start = part + 30 + short(part + 26) + short(part + 28)
      entry += 46 + short(entry + 28) + short(entry + 30) + short(entry + 32)
      parts.push({ name, isPacked: !!compression, packed: file.subarray(start, start + size), unpackedSize: originalSize })
      return false
    },
  })
  return parts
}

/** Unpacks an office file. One that says less than the truth of its size is given up as soon as that shows. */
export function unpack(file: Uint8Array): Parts {
  if (file[0] === OLD_CONTAINER) {
    const hasPassword = new TextDecoder('utf-16le').decode(file).includes('EncryptedPackage')
    throw new Error(hasPassword ? 'Password needed' : 'Old format')
  }
  const parts = packedParts(file)
  const size = parts.reduce((sum, { unpackedSize }) => sum + unpackedSize, 0)
  if (size > MOST_UNPACKED || size - file.length > MOST_TEXT) throw new Error('Too large')
  return Object.fromEntries(
    parts.map(({ name, isPacked, packed, unpackedSize }) => {
      const content = new Uint8Array(unpackedSize)
      let size = 0
      const inflate = new Inflate(piece => {
        content.set(piece, size)
        size += piece.length
      })
      if (!isPacked) content.set(packed)
      else
        for (let at = 0; at < packed.length; at += PIECE)
          inflate.push(packed.subarray(at, at + PIECE), at + PIECE >= packed.length)
      return [name, content]
    }),
  )
}

/** For a program that unpacks files by itself: what this one says of its size is true. */
export const pack = (parts: Parts): Uint8Array => zipSync(parts, { level: 0 })
