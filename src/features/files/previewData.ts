import { readLocalFile } from '@/platform/files'
import { sharedStrings } from '@/platform/sharedStrings'

/** Up to 3 MiB a file reaches its preview page as text; a larger one as a path. */
export const MAX_LOCAL_PREVIEW_FILE_BYTES = 3_145_728
const MAX_LOCAL_PREVIEW_BASE64_CHARS = 4_194_304

/** Keeps a file's base64 text for the preview page, which reads it once. Answers its key, or an empty text without room. */
export function storePreviewData(base64: string): string {
  const key = `pdf_preview_data_${Date.now()}_${Math.random().toString(36).slice(2, 9)}`
  try {
    sharedStrings.set(key, base64)
    return key
  } catch {
    return ''
  }
}

export const removePreviewData = (key: string): void => sharedStrings.remove(key)

async function readFileAsBase64(path: string): Promise<string> {
  const file = await readLocalFile(path)
  if (!file?.size || file.size > MAX_LOCAL_PREVIEW_FILE_BYTES) return ''
  return new Promise((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(String(reader.result).split(',', 2)[1] ?? '')
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(file)
  })
}

/** Stores a small file's content for its preview page; an empty key when the page has to read the file itself. */
export async function handOverFile(path: string): Promise<string> {
  const base64 = await readFileAsBase64(path).catch(() => '')
  return base64 && base64.length <= MAX_LOCAL_PREVIEW_BASE64_CHARS ? storePreviewData(base64) : ''
}
