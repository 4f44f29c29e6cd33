import { strFromU8, unzipSync } from 'fflate'
import { translateText } from '@/i18n'
import type { DocumentKind } from './programs'

/** An office file of this size takes all the memory of a phone. */
const MOST_UNPACKED = 200 * 1024 ** 2
/** Of files with a password, and of the formats before 2007. */
const OLD_CONTAINER = 'D0CF11E0'
/** Charts and the like, and pictures in formats that only one system draws. */
const NOT_DRAWN: Partial<Record<DocumentKind, RegExp>> = {
  word: /\/(?:charts|diagrams|embeddings)\/|\/media\/.+\.(?:emf|wmf)$/i,
  excel: /\/(?:charts|media)\//i,
  pptx: /\/media\/.+\.(?:emf|wmf)$/i,
}

/** Text boxes of a workbook; most of its other drawings are lines. */
const DRAWING = /^xl\/drawings\/drawing/

const hex = (bytes: Uint8Array) => Array.from(bytes, byte => byte.toString(16).padStart(2, '0').toUpperCase()).join('')

/** Looks into an office file, unpacking next to nothing. Throws what speaks against drawing it; answers whether parts will be missing. */
export async function inspectOfficeFile(content: Blob, kind: DocumentKind): Promise<boolean> {
  const missing = NOT_DRAWN[kind]
  if (!missing) return false
  const bytes = new Uint8Array(await content.arrayBuffer())
  if (hex(bytes.subarray(0, 4)) === OLD_CONTAINER) {
    const isEncrypted = new TextDecoder('utf-16le').decode(bytes).includes('EncryptedPackage')
    if (isEncrypted) throw new Error(translateText('文件有密码，请用其他应用打开'))
    if (kind !== 'excel') throw new Error(translateText('旧版格式，请用其他应用打开'))
  }
  // Workbooks come in many forms, of which only one is packed.
  if (kind === 'excel' && bytes[0] !== 0x50) return false
  let size = 0
  let isWhole = true
  try {
    const drawings = unzipSync(bytes, {
      filter({ name, originalSize }) {
        size += originalSize
        isWhole &&= !missing.test(name)
        return size <= MOST_UNPACKED && DRAWING.test(name)
      },
    })
    isWhole &&= !Object.values(drawings).some(drawing => strFromU8(drawing).includes('<a:t>'))
  } catch {
    throw new Error(translateText('文件已损坏或不完整'))
  }
  if (size > MOST_UNPACKED) throw new Error(translateText('文件过大'))
  return !isWhole
}
