import { watch } from 'vue'
import { deleteEnterpriseImage, getCompanyPhotos, saveEnterpriseImage, type CreditPhotoSet } from '@/api/credit'
import { session } from '@/core/session'
import { toastError } from '@/core/toasts'
import { useLoad } from '@/core/useLoad'
import { within } from '@/platform/pause'
import { storage } from '@/platform/storage'

interface UnsavedSet {
  urls: string[]
  /** What the server held when the user changed it. */
  held: string[]
}

/** The sets that the server does not have yet. They outlive a sign-out: it may hold nothing in their place. */
const UNSAVED_KEY = 'kept:unsavedPhotoSets'
type UnsavedSets = Partial<Record<string, UnsavedSet>>
const unsavedSets = (): UnsavedSets => storage.get<UnsavedSets>(UNSAVED_KEY) ?? {}

/** What the user has added and removed, laid over what others have stored meanwhile. */
function joined({ urls, held }: UnsavedSet, now: readonly string[]): string[] {
  // An empty record may be one that was to be replaced.
  if (!now.length || now.join() === held.join()) return urls
  const kept = now.filter(url => urls.includes(url) || !held.includes(url))
  return [...kept, ...urls.filter(url => !held.includes(url) && !kept.includes(url))]
}

const PATIENCE_MS = 20_000

/** The sets on their way to the server, by their owner. They go on when their page is left. */
const saving = new Map<string, Promise<void>>()

/**
 * The photos of a company, stored whenever they change: one request at a time, and of the changes meanwhile only the newest. The
 * server adds to the record that it has, so that a shorter list takes a new one. A set that did not get through is kept, and what the
 * user has changed in it is sent when it is next opened.
 */
export function usePhotoSet(esId: string) {
  const owner = `${session.accountId}/${esId}`
  const keepUnsaved = (set?: UnsavedSet) => storage.set(UNSAVED_KEY, { ...unsavedSets(), [owner]: set })

  /** What the server holds. */
  let stored: CreditPhotoSet = { id: '', urls: [] }
  /** A request has failed, whatever it may have done. */
  let isUncertain = false

  const photos = useLoad(async () => {
    await saving.get(owner)
    stored = await getCompanyPhotos(esId)
    const unsaved = unsavedSets()[owner]
    return { urls: unsaved ? joined(unsaved, stored.urls) : stored.urls, unsaved: false }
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
      // Whatever stands there from now on, these are missing.
      keepUnsaved({ urls: photos.data!.urls, held: [] })
    }
    stored = { id: urls.length ? await saveEnterpriseImage(esId, urls) : '', urls: [...urls] }
  }

  /** Waits only so long. What the server takes later than that may have come over a newer set. */
  async function sendInTime(urls: readonly string[]) {
    const sending = send(urls)
    try {
      await within(PATIENCE_MS, sending)
    } catch (failure) {
      const putRight = async () => {
        await saving.get(owner)
        stored = { id: '', urls: [...urls] }
        isUncertain = true
        await save()
      }
      void sending.then(putRight, () => undefined)
      throw failure
    }
  }

  /** Answers whether the server has what is on the screen. */
  const isSaved = (): boolean => !photos.data || photos.data.urls.join() === stored.urls.join()

  let running: Promise<void> | undefined

  /** Sends what is on the screen until the server has it. What it refuses stays there for another try. */
  function save(): Promise<void> {
    if (running) return running
    const before = saving.get(owner)
    // The same photos may be open elsewhere.
    if (before) isUncertain = true
    const own = (before?.then(store) ?? store()).finally(() => {
      running = undefined
      if (saving.get(owner) === own) saving.delete(owner)
    })
    saving.set(owner, own)
    return (running = own)
  }

  async function store() {
    if (!photos.data) return
    photos.data = { ...photos.data, unsaved: false }
    try {
      if (isUncertain) {
        const held = stored.urls
        stored = await getCompanyPhotos(esId)
        isUncertain = false
        photos.data = { urls: joined({ urls: photos.data.urls, held }, stored.urls), unsaved: false }
      }
      while (!isSaved()) {
        const { urls } = photos.data
        keepUnsaved({ urls, held: stored.urls })
        await sendInTime(urls)
      }
      keepUnsaved()
    } catch (error) {
      isUncertain = true
      toastError(error, '照片保存失败，请重试')
      photos.data = { ...photos.data, unsaved: true }
    }
  }

  return {
    photos,
    isSaved,
    save,
    change(urls: string[]) {
      // Another request may be under way, and the app be closed before the next.
      keepUnsaved({ urls, held: stored.urls })
      photos.data = { urls, unsaved: false }
    },
  }
}

/** Sends what did not get through before the app or the session ended. Who no longer keeps the company's file hears nothing of it. */
export function sendUnsavedPhotos(): void {
  for (const [owner, set] of Object.entries(unsavedSets())) {
    const [accountId, esId = ''] = owner.split('/')
    if (!set || accountId !== session.accountId) continue
    getCompanyPhotos(esId, true).then(
      () => void usePhotoSet(esId),
      () => undefined,
    )
  }
}
