import { computed, onScopeDispose, ref, shallowReactive, watch, type Ref } from 'vue'
import { uploadStorageFile, type StoredFileInfo } from '@/api/storage'
import { resolveAssetUrl } from '@/core/assets'
import { fileNameFromUrl, loadableUrl, type LocalFile } from '@/platform/files'

export interface UploadItem {
  readonly id: number
  /** The local file while it uploads, then the server's address. */
  path: string
  name: string
  type: 'image' | 'video' | 'file'
  /** What a picture or player loads: still the local file after the upload. */
  source: string
  uploading: boolean
  /** In percent. */
  progress: number
}

type TypeOf = (address: string, name: string, mimeType?: string) => UploadItem['type']

let nextId = 1

/**
 * The files of a form field: `addresses` holds those that the server has, in the order in which they stand; `onStored` hears of
 * each.
 */
export function useUploads(addresses: Ref<string[]>, typeOf: TypeOf, onStored?: (file: StoredFileInfo) => void) {
  const items = ref<UploadItem[]>([])
  const running = shallowReactive(new Map<number, AbortController>())
  /** The field's own copy: a parent may take it over late, or not at all. */
  let uploaded: string[] = []

  function publish() {
    uploaded = items.value.filter(({ uploading }) => !uploading).map(({ path }) => path)
    addresses.value = [...uploaded]
  }

  /** What is still on its way stays. */
  function rebuild() {
    uploaded = [...addresses.value]
    const stored = uploaded.map(address => {
      const name = fileNameFromUrl(address)
      const source = resolveAssetUrl(address)
      return { id: nextId++, path: address, name, type: typeOf(address, name), source, uploading: false, progress: 100 }
    })
    items.value = [...stored, ...items.value.filter(({ uploading }) => uploading)]
  }
  watch(
    () => JSON.stringify(addresses.value),
    json => json !== JSON.stringify(uploaded) && rebuild(),
    { immediate: true },
  )
  onScopeDispose(() => running.forEach(upload => upload.abort()))

  /** Answers undefined for a file that was removed meanwhile. */
  async function uploadOne(file: LocalFile): Promise<boolean | undefined> {
    const { path, name, type } = file
    const id = nextId++
    items.value.push({ id, path, name, type: typeOf(path, name, type), source: '', uploading: true, progress: 0 })
    const item = items.value.at(-1)!
    const upload = new AbortController()
    running.set(id, upload)
    void loadableUrl(path).then(source => (item.source = source))
    try {
      const stored = await uploadStorageFile(file, {
        signal: upload.signal,
        onProgressUpdate: ({ percent }) => (item.progress = percent),
      })
      if (upload.signal.aborted) return undefined
      Object.assign(item, { path: stored.url, name: stored.name, uploading: false, progress: 100 })
      onStored?.(stored)
      publish()
      return true
    } catch {
      if (upload.signal.aborted) return undefined
      items.value = items.value.filter(one => one.id !== id)
      return false
    } finally {
      running.delete(id)
    }
  }

  return {
    items,
    runningCount: computed(() => running.size),

    /** Sends all at once; those that failed come back for another try. */
    async upload(files: LocalFile[]): Promise<{ succeeded: number; failed: LocalFile[] }> {
      const results = await Promise.all(files.map(uploadOne))
      return { succeeded: results.filter(Boolean).length, failed: files.filter((_, i) => results[i] === false) }
    },

    /** Takes a file out, and back from the server's way if it is still uploading. */
    remove(item: UploadItem) {
      items.value = items.value.filter(one => one.id !== item.id)
      running.get(item.id)?.abort()
      if (!item.uploading) publish()
    },
  }
}
