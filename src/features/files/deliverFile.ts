import { resolveAssetUrl } from '@/core/assets'
import { toastError } from '@/core/toasts'
import { whileLoading } from '@/core/waiting'
import { translateText } from '@/i18n'
import { showToast } from '@/platform/feedback'
import { shareLocalFile } from '@/platform/files'
import { downloadToTemp, offerBrowser } from './download'
import { fileTypeOf, fullFileName, getFileExtension } from './fileTypes'
import { saveMediaToAlbum } from './saveMediaToAlbum'

const DONE = { shared: '', cancelled: '', saved: '已下载到手机' }

/**
 * Gives a stored file to the user: pictures and films go into the album, everything else to an app of their choice. `likely`
 * tells what a file is whose address has no ending.
 */
export async function deliverFile(address: string, name = '', likely?: string): Promise<void> {
  const url = resolveAssetUrl(address)
  const kind = getFileExtension(url) ? fileTypeOf(url).kind : (likely ?? fileTypeOf(url, name).kind)
  try {
    const path = await whileLoading(signal => downloadToTemp(url, signal), translateText('下载中...'))
    if (!path) return
    if (kind === 'image' || kind === 'video') {
      const outcome = await saveMediaToAlbum(path, kind)
      if (outcome === 'saved') showToast({ text: '已保存到相册', kind: 'success' })
      if (outcome === 'cancelled') showToast({ text: '已取消', duration: 1500 })
    } else {
      const done = DONE[await shareLocalFile(path, fullFileName(url, name))]
      if (done) showToast(done)
    }
  } catch (error) {
    if (!offerBrowser(error)) toastError(error, '下载失败')
  }
}
