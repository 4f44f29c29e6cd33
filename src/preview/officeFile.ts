import { unzipSync, zipSync } from 'fflate'

/** An office file that unpacks to more takes all the memory of a phone. */
const MOST_UNPACKED = 200 * 1024 ** 2
/** Texts shrink when they are packed, pictures hardly do; and a text takes many times its size once it is read. */
export const MOST_TEXT = 40 * 1024 ** 2
/** The largest presentations have some thousands; each takes its moment. */
const MOST_PARTS = 5000
/** How files with a password begin, and those of the formats before 2007. */
const OLD_CONTAINER = 0xd0
const DIRECTORY_END = 0x06054b50

/** An office file is a packed folder of texts and pictures. */
export type Parts = Record<string, Uint8Array>

interface PackedPart {
  name: string
  isPacked: boolean
  packed: Uint8Array<ArrayBuffer>
  /** What the file says; it may be a lie. */
  unpackedSize: number
}

function packedParts(file: Uint8Array<ArrayBuffer>): PackedPart[] {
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

/** The browser unpacks beside the app's own work. A part that holds more than it says is given up as soon as that shows. */
async function contentOf({ isPacked, packed, unpackedSize }: PackedPart): Promise<Uint8Array> {
  if (!isPacked) return packed.slice()
  const content = new Uint8Array(unpackedSize)
  const reader = new Blob([packed]).stream().pipeThrough(new DecompressionStream('deflate-raw')).getReader()
  let size = 0
  for (let { done, value } = await reader.read(); !done; { done, value } = await reader.read()) {
    if (size + value!.length > unpackedSize) {
      void reader.cancel()
      throw new Error('Larger than it says')
    }
    content.set(value!, size)
    size += value!.length
  }
  return content
}

export async function unpack(file: Uint8Array<ArrayBuffer>): Promise<Parts> {
  if (file[0] === OLD_CONTAINER) {
    const hasPassword = new TextDecoder('utf-16le').decode(file).includes('EncryptedPackage')
    throw new Error(hasPassword ? 'Password needed' : 'Old format')
  }
  const parts = packedParts(file)
  const size = parts.reduce((sum, { unpackedSize }) => sum + unpackedSize, 0)
  if (parts.length > MOST_PARTS || size > MOST_UNPACKED || size - file.length > MOST_TEXT) throw new Error('Too large')
  return Object.fromEntries(await Promise.all(parts.map(async part => [part.name, await contentOf(part)])))
}

/** For a program that unpacks files by itself: what this one says of its size is true. */
export const pack = (parts: Parts): Uint8Array<ArrayBuffer> => zipSync(parts, { level: 0 })
