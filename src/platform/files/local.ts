import { largeStorage } from '../largeStorage'
import { storage } from '../storage'

/** A file of this phone that the app works with: picked, recorded or downloaded. */
export interface LocalFile {
  /** Can be stored, and still leads to the file after a restart of the app; the name on disk is the app's own. */
  path: string
  /** The name that the user knows. */
  name: string
  size: number
  type: string
}

const ROOT = 'file:///files/'

/** Contents on their way to the disk, and those for which it has no room: they end with the app. */
const inMemory = new Map<string, Blob>()
const urls = new Map<string, string>()

/** What stands for a file in a private window, where WebKit stores none. */
interface Bytes {
  bytes: ArrayBuffer
  type: string
}
/** Read at once, more could end the app on a phone. */
const MOST_BYTES = 50_000_000

async function store(path: string, content: Blob): Promise<boolean> {
  if (await largeStorage.set(path, content)) return true
  const bytes = content.size < MOST_BYTES && (await content.arrayBuffer().catch(() => undefined))
  return !!bytes && largeStorage.set(path, { bytes, type: content.type } satisfies Bytes)
}

/** Takes a copy that the app can work with at once and until `removeLocalFiles` clears it away. */
export function keepFile(content: Blob, name: string): LocalFile {
  const ending = /\.[a-z\d]{1,8}$/i.exec(name)?.[0].toLowerCase() ?? ''
  const path = `${ROOT}${Date.now().toString(36)}-${Math.random().toString(36).slice(2)}${ending}`
  inMemory.set(path, content)
  void store(path, content).then(isKept => isKept && inMemory.delete(path))
  return { path, name, size: content.size, type: content.type }
}

export const isLocalFile = (address: string): boolean => address.startsWith('file://')

/** The content behind the path of a local file; undefined when it is gone. */
export async function readLocalFile(path: string): Promise<Blob | undefined> {
  const content = inMemory.get(path) ?? (await largeStorage.get<Blob | Bytes>(path))
  return !content || content instanceof Blob ? content : new Blob([content.bytes], { type: content.type })
}

/** An address that pictures and players can load: of a local file one for this run of the app, any other unchanged. */
export async function loadableUrl(address: string): Promise<string> {
  if (!isLocalFile(address)) return address
  const known = urls.get(address)
  if (known) return known
  const content = await readLocalFile(address)
  if (!content) return ''
  const url = URL.createObjectURL(content)
  urls.set(address, url)
  return url
}

/** Whether something that the phone remembers still needs the file, such as a message to be sent. */
const isNamed = (path: string): boolean => storage.keys().some(key => JSON.stringify([storage.get(key)]).includes(path))

/** Removes the files that are at least this many milliseconds old and that nothing in `storage` names. */
export async function removeLocalFiles(age = 0): Promise<void> {
  const until = Date.now() - age
  // Its path tells when a file was kept.
  const isGone = (path: string) => isLocalFile(path) && parseInt(path.slice(ROOT.length), 36) <= until && !isNamed(path)
  for (const path of inMemory.keys()) if (isGone(path)) inMemory.delete(path)
  for (const [path, url] of urls) {
    if (!isGone(path)) continue
    URL.revokeObjectURL(url)
    urls.delete(path)
  }
  await largeStorage.removeAll(isGone)
}
