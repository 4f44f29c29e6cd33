import { fieldsOf, textOf } from '@/core/answer'
import { resolveAssetUrl } from '@/core/assets'
import { whileLoading } from '@/core/waiting'
import { saveMediaToAlbum } from '@/features/files/saveMediaToAlbum'
import { translateText } from '@/i18n'
import { showToast } from '@/platform/feedback'
import { downloadFile } from '@/platform/files'
import { drawPicture, readPicture } from '@/platform/files/drawPicture'

/** Where the background leaves room, in its own pixels. */
const POSTER_QR_X = 1550
const POSTER_QR_Y = 2450
const POSTER_QR_WIDTH = 500
const POSTER_QR_HEIGHT = 500
const POSTER_TEXT_X = 760
const POSTER_TEXT_Y = 158
const POSTER_FONT = 'bold 52px Arial'
const POSTER_TEXT_COLOR = '#960000'

const failsAs = (step: string) => (error: unknown) => {
  const { errMsg, message } = fieldsOf(error)
  throw new Error(`${translateText(step)}: ${JSON.stringify({ errMsg: textOf(errMsg, message) })}`)
}

async function downloadToTempPath(address: string, signal: AbortSignal): Promise<string> {
  const { statusCode, path } = await downloadFile(address, signal).catch(failsAs('下载失败'))
  if (!path) throw new Error(translateText('下载失败，状态码: {status}', { status: statusCode }))
  return path
}

/** The path of the finished picture, as large as its background. */
async function drawPoster(qrCodeImageUrl: string, signal: AbortSignal): Promise<string> {
  const addresses = [resolveAssetUrl('/static/lottery/fxhb8.jpg'), qrCodeImageUrl]
  const paths = await Promise.all(addresses.map(address => downloadToTempPath(address, signal)))
  const [background, code] = await Promise.all(paths.map(readPicture)).catch(failsAs('获取海报信息失败'))
  const number = String(10_000 + Math.floor(Math.random() * 90_000))
  return drawPicture(background!, pen => {
    pen.drawImage(background!, 0, 0)
    pen.drawImage(code!, POSTER_QR_X, POSTER_QR_Y, POSTER_QR_WIDTH, POSTER_QR_HEIGHT)
    pen.font = POSTER_FONT
    pen.fillStyle = POSTER_TEXT_COLOR
    pen.fillText(number, POSTER_TEXT_X, POSTER_TEXT_Y)
  }).catch(failsAs('导出图片失败'))
}

/** Puts a poster with the user's QR code into the phone's album. */
export async function buildInvitePoster(qrCodeImageUrl: string): Promise<void> {
  if (!qrCodeImageUrl) return showToast('二维码图片暂未生成')
  try {
    const poster = await whileLoading(signal => drawPoster(qrCodeImageUrl, signal), '生成海报中...')
    if (!poster) return
    const outcome = await saveMediaToAlbum(poster).catch(() => 'failed')
    if (outcome === 'saved') showToast({ text: '已保存到相册', kind: 'success' })
    if (outcome === 'failed') showToast('保存失败，请重试')
  } catch (error) {
    showToast(translateText('海报生成失败: {reason}', { reason: (error as Error).message || translateText('请重试') }))
  }
}
