import { orCancelled, shellService } from '../native/shell'
import { readLocalFile } from './local'
import { saveInBrowser } from './open'

export type AlbumMedia = 'image' | 'video'

const REFUSAL = /auth|deny|denied|permission|NotAllowed|权限/i

/** Rejects when the phone cannot save the file; a user who keeps the app out of the album, or thinks better of it, is an answer. */
export async function saveToAlbum(path: string, kind: AlbumMedia): Promise<'saved' | 'refused' | 'cancelled'> {
  const content = await readLocalFile(path)
  if (!content) throw new Error('File is gone')
  const save = shellService('saveToAlbum', async () => saveInBrowser(content, path.split('/').pop()!))
  try {
    await save(content, kind)
    return 'saved'
  } catch (error) {
    const { name, errMsg, message } = (error ?? {}) as { name?: unknown; errMsg?: unknown; message?: unknown }
    if (REFUSAL.test(`${name} ${errMsg || message}`)) return 'refused'
    return orCancelled(error)
  }
}
