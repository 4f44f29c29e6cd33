/*
 * Lets the user pick a source from a menu, opens the chooser with that source's options and
 * answers the first file if its ending is accepted. Cancelling the menu or the chooser ends
 * quietly, a wrong ending with a toast, and a chooser that throws with the offer to open the
 * settings.
 */
import { offerAppSettings } from '@/core/permissions'
import { translateText } from '@/i18n'
import { chooseAction, showToast } from '@/platform/feedback'
import { pickFiles, type LocalFile, type PickOptions } from '@/platform/files'
import { getFileExtension } from './fileTypes'

const CLOUD_DOCUMENT_FILTER = '.pdf,.doc,.docx,.xls,.xlsx,.txt,.ppt,.pptx'
const CLOUD_VIDEO_FILTER = '.mp4,.mov,.m4v,.avi,.webm'

interface Source extends PickOptions {
  label: string
  /** The endings that the store takes; any picture will do. */
  takes?: string
  refusal?: string
}

const SOURCES: readonly Source[] = [
  { label: '相机', kinds: ['image'], sources: ['camera'], compressed: true },
  { label: '相册', kinds: ['image'], sources: ['album'], compressed: true },
  { label: '文档和合同', filter: CLOUD_DOCUMENT_FILTER, takes: CLOUD_DOCUMENT_FILTER, refusal: '不支持的文件格式' },
  { label: '视频', kinds: ['video'], maxSeconds: 300, takes: CLOUD_VIDEO_FILTER, refusal: '不支持的视频格式' },
]

const CLOSED = {
  document: '文件访问权限已被拒绝，请前往系统设置中开启后再试',
  camera: '相机和相册权限已被拒绝，请前往系统设置中开启后再试',
}

/** Lets the user choose one file of this phone for the knowledge base. Undefined without one; they then know why. */
export async function pickUpload(): Promise<LocalFile | undefined> {
  // The answer is used as an index into `SOURCES`, so the labels must keep its order.
  const chosen = await chooseAction(SOURCES.map(({ label }) => translateText(label)))
  if (chosen === 'cancelled') return undefined
  const { takes, refusal = '', ...options } = SOURCES[chosen]!
  try {
    const files = await pickFiles(options)
    if (files === 'cancelled') return undefined
    const [file] = files
    // With an empty address the name decides: `Plan.PDF` gives `.pdf` and passes, a name without
    // an ending is refused.
    if (!takes || takes.split(',').includes(getFileExtension('', file!.name))) return file
    showToast(refusal)
  } catch {
    // Only the document source has a `filter`, so videos share the text for camera and album.
    const text = CLOSED[options.filter ? 'document' : 'camera']
    await offerAppSettings({ title: '权限未开启', text, byHand: translateText(text) })
  }
  return undefined
}
