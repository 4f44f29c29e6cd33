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

/** Files for which the phone had no room, or whose browser has no private file system. They end with the app. */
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
  } catch (error) {
    await files.removeEntry(diskName)
    throw error
  }
}

/** Takes a copy that the app can work with until `removeLocalFiles` clears it away. Rejects when the content cannot be read. */
export async function keepFile(content: Blob, name: string): Promise<LocalFile> {
  const ending = /\.[a-z\d]{1,8}$/i.exec(name)?.[0].toLowerCase() ?? ''
  const diskName = `${Date.now().toString(36)}-${Math.random().toString(36).slice(2)}${ending}`
  try {
    await write(diskName, content)
  } catch {
    await content.slice(0, 1).arrayBuffer()
    inMemory.set(diskName, content)
  }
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

/** Removes what is older than this many milliseconds, in other words everything without one. */
export async function removeLocalFiles(olderThan = 0): Promise<void> {
  if (!olderThan) inMemory.clear()
  const files = await folder()
  for await (const [name, handle] of files.entries()) {
    const { lastModified } = await (handle as FileSystemFileHandle).getFile()
    if (Date.now() - lastModified >= olderThan) await files.removeEntry(name)
  }
}
