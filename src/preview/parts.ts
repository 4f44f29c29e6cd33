import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate'

/**
 * An office file is a packed folder of texts. Answers the file with some of them changed, or as it is when none changes;
 * `change` may read the other wanted parts.
 */
export function withParts(
  file: Uint8Array,
  wanted: RegExp,
  change: (text: string, name: string, partOf: (name: string) => string) => string,
): Uint8Array {
  const parts = unzipSync(file, { filter: ({ name }) => wanted.test(name) })
  const partOf = (name: string) => (parts[name] ? strFromU8(parts[name]) : '')
  const changed: Record<string, Uint8Array> = {}
  for (const name of Object.keys(parts)) {
    const text = partOf(name)
    const next = change(text, name, partOf)
    if (next !== text) changed[name] = strToU8(next)
  }
  return Object.keys(changed).length ? zipSync({ ...unzipSync(file), ...changed }, { level: 0 }) : file
}
