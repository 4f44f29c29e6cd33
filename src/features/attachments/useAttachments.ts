import { Camera, FileText, Image } from 'lucide-static'
import { uploadStorageFile, type StoredFileInfo } from '@/api/storage'
import { isAnswered } from '@/core/answer'
import { resolveAssetUrl } from '@/core/assets'
import { offerAppSettings } from '@/core/permissions'
import { whileLoading } from '@/core/waiting'
import type { Draft, NamedFile } from '@/features/conversation/types'
import { chooseDocumentFiles } from '@/features/files/chooseDocuments'
import { translateText } from '@/i18n'
import { confirm, showToast } from '@/platform/feedback'
import { pickFiles, type LocalFile } from '@/platform/files'
import { builtInAddress } from '@/platform/webPage'

export const MAX_ATTACHED_IMAGES = 9

/** What the composer's plus menu offers. */
export const PLUS_MENU_ITEMS = [
  { key: 'camera', label: '相机', icon: Camera },
  { key: 'album', label: '相册', icon: Image },
  { key: 'document', label: '文档和合同', icon: FileText },
] as const

const PICTURES = { running: '正在上传{count}张图片...', done: '成功上传{count}张图片' }
const DOCUMENTS = { running: '正在上传{count}个文件...', done: '成功上传{count}个文件' }

/**
 * Sends all files at once. When one fails, the user has been told why, and none counts; they need not be chosen again where the server
 * has not refused them.
 */
async function upload(files: Pick<LocalFile, 'path' | 'name'>[], texts: typeof PICTURES): Promise<NamedFile[]> {
  const count = files.length
  const send = (signal: AbortSignal) => Promise.all(files.map(file => uploadStorageFile(file, { signal })))
  let stored: StoredFileInfo[] | undefined
  try {
    stored = await whileLoading(send, translateText(texts.running, { count }))
  } catch (failure) {
    const isWanted = !isAnswered(failure) && (await confirm({ title: '上传失败', text: '要再试一次吗？', confirmText: '重试' }))
    return isWanted ? upload(files, texts) : []
  }
  if (!stored) return []
  showToast({ text: translateText(texts.done, { count }), kind: 'success' })
  // The agent and the history need addresses that lead to the files from anywhere.
  return stored.map(({ url, name }) => ({ url: builtInAddress(resolveAssetUrl(url)).href, name }))
}

type Choosing = ReturnType<typeof pickFiles>

/**
 * Lets the user add pictures and documents to a message that is being written, from the composer's plus menu. `explain` may say
 * something before the phone asks for its camera or album.
 */
export function useAttachments(draft: Pick<Draft, 'images' | 'files'>, explain = (choose: () => Choosing): Choosing => choose()) {
  async function addPictures(source: 'camera' | 'album') {
    const room = MAX_ATTACHED_IMAGES - draft.images.length
    if (room <= 0) return showToast('图片数量已达上限')
    let leftOut = 0
    const choose = () =>
      pickFiles({
        kinds: ['image'],
        sources: [source],
        max: source === 'camera' ? 1 : room,
        compressed: true,
        onLeftOut: count => (leftOut = count),
      })
    const chosen = await explain(choose).catch(() => {
      const text = translateText('相机和相册权限已被拒绝，请前往系统设置中开启后再试')
      void offerAppSettings({ title: '权限未开启', text, byHand: text })
    })
    if (chosen === 'cancelled') showToast(source === 'camera' ? '取消使用' : '取消选择')
    if (!Array.isArray(chosen)) return
    const pictures = await upload(chosen, PICTURES)
    draft.images = [...new Set([...draft.images, ...pictures.map(({ url }) => url)])]
    if (leftOut) showToast(translateText('最多上传{max}个，其余{count}个未添加', { max: MAX_ATTACHED_IMAGES, count: leftOut }))
  }

  async function uploadDocuments(files: Pick<LocalFile, 'path' | 'name'>[]) {
    const documents = await upload(files, DOCUMENTS)
    draft.files = [...new Map([...draft.files, ...documents].map(file => [file.url, file])).values()]
  }

  async function pickDocuments() {
    const chosen = await chooseDocumentFiles({ filter: '' })
    if (chosen.length) await uploadDocuments(chosen)
  }

  return {
    uploadDocuments,
    handlePlusOption(key: string) {
      if (key === 'document') void pickDocuments()
      else if (key === 'camera' || key === 'album') void addPictures(key)
    },
  }
}
