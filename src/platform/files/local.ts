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

const diskNameOf = (path: string): string => path.slice(ROOT.length)

async function folder(): Promise<FileSystemDirectoryHandle> {
  const root = await navigator.storage.getDirectory()
  return root.getDirectoryHandle('files', { create: true })
}

async function write(diskName: string, content: Blob): Promise<void> {
  const files = await folder()
  const file = await files.getFileHandle(diskName, { create: true })
  try {
    await content.stream().pipeTo(await file.createWritable())
    inMemory.delete(diskName)
  } catch {
    await files.removeEntry(diskName)
  }
}

/** Takes a copy that the app can work with at once and until `removeLocalFiles` clears it away. */
export function keepFile(content: Blob, name: string): LocalFile {
  const ending = /\.[a-z\d]{1,8}$/i.exec(name)?.[0].toLowerCase() ?? ''
  const diskName = `${Date.now().toString(36)}-${Math.random().toString(36).slice(2)}${ending}`
  inMemory.set(diskName, content)
  // Without a private file system the content stays in memory.
  void write(diskName, content).catch(() => undefined)
  return { path: ROOT + diskName, name, size: content.size, type: content.type }
}

export const isLocalFile = (address: string): boolean => address.startsWith('file://')

/** The content behind the path of a local file; undefined when it is gone. */
export async function readLocalFile(path: string): Promise<Blob | undefined> {
  const diskName = diskNameOf(path)
  try {
    return inMemory.get(diskName) ?? (await (await (await folder()).getFileHandle(diskName)).getFile())
  } catch {
    return undefined
  }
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

/** Removes what is at least this many milliseconds old; without a number, everything. */
export async function removeLocalFiles(age = 0): Promise<void> {
  if (!age) {
    inMemory.clear()
    for (const url of urls.values()) URL.revokeObjectURL(url)
    urls.clear()
  }
  try {
    const files = await folder()
    for await (const [name, handle] of files.entries()) {
      const { lastModified } = await (handle as FileSystemFileHandle).getFile()
      if (Date.now() - lastModified >= age) await files.removeEntry(name)
    }
  } catch {
    // The next start tries again.
  }
}
