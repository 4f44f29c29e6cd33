import { fieldsOf, textOf } from '@/core/answer'
import { downloadFile, loadableUrl } from '@/platform/files'
import { storage } from '@/platform/storage'

/** The picture of the last poster, as this phone keeps it. */
const HOME_POSTER_CACHE_KEY = 'home_activity_poster_cache_v1'

/** An address that shows the picture. It is fetched once, as long as the phone still has the copy. */
export async function resolvePosterImage(remoteUrl: string): Promise<string> {
  const kept = fieldsOf(storage.get(HOME_POSTER_CACHE_KEY))
  const copy = kept.remoteUrl === remoteUrl && (await loadableUrl(textOf(kept.localPath)))
  if (copy) return copy
  const { path: localPath } = await downloadFile(remoteUrl).catch(() => ({ path: '' }))
  if (!localPath) return remoteUrl
  storage.set(HOME_POSTER_CACHE_KEY, { remoteUrl, localPath, updatedAt: Date.now() })
  return loadableUrl(localPath)
}
