import { offerAppSettings } from '@/core/permissions'
import { translateText } from '@/i18n'
import { saveToAlbum, type AlbumMedia } from '@/platform/files'

const REFUSALS: Record<AlbumMedia, string> = {
  image: '保存图片需要相册权限，请在设置中开启',
  video: '保存视频需要相册权限，请在设置中开启',
}

/**
 * Puts a local picture or video into the phone's album; rejects when that fails. When the album is closed to the app, the user
 * sees the way to the settings, and needs no other word.
 */
export async function saveMediaToAlbum(path: string, mediaType: AlbumMedia = 'image'): ReturnType<typeof saveToAlbum> {
  const outcome = await saveToAlbum(path, mediaType)
  if (outcome === 'refused') {
    const text = translateText(REFUSALS[mediaType])
    void offerAppSettings({ title: '提示', text, byHand: text })
  }
  return outcome
}
