import { watch } from 'vue'
import { deleteEnterpriseImage, getCompanyPhotos, saveEnterpriseImage, type CreditPhotoSet } from '@/api/credit'
import { session } from '@/core/session'
import { toastError } from '@/core/toasts'
import { useLoad } from '@/core/useLoad'
import { storage } from '@/platform/storage'

/** The sets that the server does not have yet. They outlive a sign-out: it may hold nothing in their place. */
const UNSAVED_KEY = 'kept:unsavedPhotoSets'
type UnsavedSets = Partial<Record<string, string[]>>
const unsavedSets = (): UnsavedSets => storage.get<UnsavedSets>(UNSAVED_KEY) ?? {}

/** The sets on their way to the server, by their owner. They go on when their page is left. */
const saving = new Map<string, Promise<void>>()

/**
 * The photos of a company, stored whenever they change: one request at a time, and of the changes meanwhile only the newest. The
 * server adds to the record that it has, so that a shorter list takes a new one. A set that did not get through is kept, and sent
 * when it is next opened.
 */
export function usePhotoSet(esId: string) {
  const owner = `${session.accountId}/${esId}`
  const keepUnsaved = (urls?: string[]) => storage.set(UNSAVED_KEY, { ...unsavedSets(), [owner]: urls })

  /** What the server holds. */
  let stored: CreditPhotoSet = { id: '', urls: [] }

  const photos = useLoad(async () => {
    await saving.get(owner)
    stored = await getCompanyPhotos(esId)
    return { urls: unsavedSets()[owner] ?? stored.urls, unsaved: false }
  })
  watch(
    () => photos.data?.urls,
    () => void save(),
    { flush: 'sync' },
  )
  void photos.run()

  async function send(urls: readonly string[]) {
    if (urls.length < stored.urls.length) {
      const id = stored.id || (await getCompanyPhotos(esId)).id
      if (id) await deleteEnterpriseImage(id)
      stored = { id: '', urls: [] }
    }
    stored = { id: urls.length ? await saveEnterpriseImage(esId, urls) : '', urls: [...urls] }
  }

  /** Answers whether the server has what is on the screen. */
  const isSaved = (): boolean => !photos.data || photos.data.urls.join() === stored.urls.join()

  /** Sends what is on the screen until the server has it. What it refuses stays there for another try. */
  function save(): Promise<void> {
    if (!saving.has(owner))
      saving.set(
        owner,
        store().finally(() => saving.delete(owner)),
      )
    return saving.get(owner)!
  }

  async function store() {
    if (!photos.data) return
    photos.data = { ...photos.data, unsaved: false }
    try {
      while (!isSaved()) {
        keepUnsaved(photos.data.urls)
        await send(photos.data.urls)
      }
      keepUnsaved()
    } catch (error) {
      toastError(error, '照片保存失败，请重试')
      photos.data = { ...photos.data, unsaved: true }
    }
  }

  return {
    photos,
    isSaved,
    save,
    change(urls: string[]) {
      photos.data = { urls, unsaved: false }
    },
  }
}
