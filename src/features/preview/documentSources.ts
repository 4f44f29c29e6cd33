import { removePreviewData } from '@/features/files/previewData'
import { translateText } from '@/i18n'
import { downloadFile, readLocalFile } from '@/platform/files'
import { sharedStrings } from '@/platform/sharedStrings'

/** Content that was handed over; reading uses its key up. */
async function takeHandedOver(key: string): Promise<Blob> {
  const base64 = sharedStrings.get(key)
  removePreviewData(key)
  if (!base64) throw new Error(translateText('预览数据已失效，请返回重试'))
  return new Blob([Uint8Array.from(atob(base64), letter => letter.charCodeAt(0))])
}

async function readAddress(address: string): Promise<Blob> {
  const { statusCode, path } = await downloadFile(address).catch(() => ({ statusCode: 0, path: '' }))
  const content = path && (await readLocalFile(path))
  if (content) return content
  throw new Error(statusCode ? translateText('读取文件失败({status})', { status: statusCode }) : translateText('读取文件失败'))
}

/** Where the content of a document may be read, the best place first. */
export const documentSources = (storageKey = '', file = ''): (() => Promise<Blob>)[] => [
  ...(storageKey ? [() => takeHandedOver(storageKey)] : []),
  ...(file ? [() => readAddress(file)] : []),
]
