import { shellPlugin } from '../native/shell'
import { readLocalFile } from './local'
import { saveInBrowser } from './open'

export type AlbumMedia = 'image' | 'video'

/** Rejects in the words of the phone. */
type SaveToAlbum = (content: Blob, kind: AlbumMedia) => Promise<void>

const REFUSAL = /auth|deny|denied|permission|权限/i

/** Rejects when the phone cannot save the file; a user who keeps the app out of the album is an answer. */
export async function saveToAlbum(path: string, kind: AlbumMedia): Promise<'saved' | 'refused'> {
  const content = await readLocalFile(path)
  if (!content) throw new Error('File is gone')
  const save = shellPlugin<SaveToAlbum>('saveToAlbum')
  if (!save) saveInBrowser(content, path.split('/').pop()!)
  try {
    await save?.(content, kind)
    return 'saved'
  } catch (error) {
    const { errMsg, message } = (error ?? {}) as { errMsg?: unknown; message?: unknown }
    if (REFUSAL.test(String(errMsg || message))) return 'refused'
    throw error
  }
}
