/** Text files carry no word of their encoding, but for a mark before UTF-16. Strict UTF-8 fails on nearly every GBK text. */
export function decodeText(bytes: ArrayBuffer): string {
  const mark = String(new Uint8Array(bytes.slice(0, 2)))
  if (mark === '255,254') return new TextDecoder('utf-16le').decode(bytes)
  if (mark === '254,255') return new TextDecoder('utf-16be').decode(bytes)
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch {
    return new TextDecoder('gbk').decode(bytes)
  }
}
