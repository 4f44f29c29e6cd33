import { uploadStorageFile } from '@/api/storage'
import { whileLoading } from '@/core/waiting'
import { showToast } from '@/platform/feedback'
import { pickFiles, type LocalFile, type SizeLimit } from '@/platform/files'

interface PictureOptions {
  /** What to say when it did not work. */
  failed?: string
  limit?: SizeLimit
  /** Answers the address under which the server has it. */
  store?: (file: LocalFile) => Promise<string>
}

/** Lets the user take or choose a picture and sends it; answers its address. Undefined without one: the user knows why, or no longer waits. */
export async function uploadPicture({
  failed = '上传失败，请重试',
  limit,
  store = async file => (await uploadStorageFile(file)).url,
}: PictureOptions = {}): Promise<string | undefined> {
  try {
    const files = await pickFiles({ kinds: ['image'], compressed: true, limit })
    if (files === 'cancelled') return undefined
    const [file] = files
    return await whileLoading(() => store(file!), '上传中...')
  } catch {
    showToast(failed)
    return undefined
  }
}
