import { watch } from 'vue'
import { deleteEnterpriseImage, getCompanyPhotos, saveEnterpriseImage } from '@/api/credit'
import { inOrder } from '@/core/inOrder'
import { joinedList } from '@/core/changes'
import { session } from '@/core/session'
import { toastError } from '@/core/toasts'
import { useLoad } from '@/core/useLoad'
import { within } from '@/platform/pause'
import { storage } from '@/platform/storage'

interface UnsavedSet {
  urls: string[]
  /** All that the server may hold: what the user has changed, and what was sent since without an answer. Older versions kept less. */
  states?: string[][]
}

/** The sets that the server does not have yet. They outlive a sign-out: it may hold nothing in their place. */
const UNSAVED_KEY = 'kept:unsavedPhotoSets'
/** By account and company, as "1/7". */
type UnsavedSets = Partial<Record<string, UnsavedSet>>
const unsavedSets = (): UnsavedSets => storage.get<UnsavedSets>(UNSAVED_KEY) ?? {}

const PATIENCE_MS = 20_000

/**
 * The photos of a company, stored whenever they change: one request at a time, and of the changes meanwhile only the newest. What the
 * user has changed is laid over what the server holds by then, as colleagues may have added some. A set that did not get through is
 * kept, and sent when it is next opened.
 */
export function usePhotoSet(esId: string) {
  const owner = `${session.accountId}/${esId}`
  const keepUnsaved = (set?: UnsavedSet) => storage.set(UNSAVED_KEY, { ...unsavedSets(), [owner]: set })

  /** All that the server may hold, as far as the user has seen or changed it: one set alone is certain. */
  let held: string[][] = []
  /** All that has left this page, and may arrive late. */
  const sent: string[][] = []

  const photos = useLoad(async () => {
    const { urls } = await getCompanyPhotos(esId)
    const unsaved = unsavedSets()[owner]
    held = unsaved ? (unsaved.states ?? [[]]) : [urls]
    return { urls: unsaved ? joinedList(unsaved.urls, held, urls) : urls, unsaved: false }
  })
  const show = (urls: string[], unsaved = false) => void (photos.data = { urls, unsaved })

  /** Whether the server has what is on the screen. */
  const isSaved = (): boolean => !photos.data || (held.length === 1 && photos.data.urls.join() === held[0]!.join())

  /** Brings the set on the screen and the one on the server together, and stores that. */
  async function store(stopped?: AbortSignal): Promise<void> {
    const { id, urls: now } = await getCompanyPhotos(esId)
    stopped?.throwIfAborted()
    const urls = joinedList(photos.data!.urls, held, now)
    if (urls.join() !== photos.data!.urls.join()) show(urls)
    if (urls.join() !== now.join()) {
      // The server only adds to a record that it has: to lose a photo, the record goes, and comes anew.
      const loses = now.some(url => !urls.includes(url))
      sent.push(urls)
      held = [...held, now, ...(loses ? [[]] : []), urls]
      // The app may be closed before the server has answered.
      keepUnsaved({ urls, states: held })
      if (loses) await deleteEnterpriseImage(id)
      stopped?.throwIfAborted()
      if (urls.length) await saveEnterpriseImage(esId, urls)
    }
    if (!stopped?.aborted) held = [urls]
  }

  /** A set that was given up has come over the newest. */
  async function putRight(): Promise<void> {
    held = [...held, [], ...sent]
    await store()
    if (isSaved()) keepUnsaved()
  }

  async function storeInTime(): Promise<void> {
    const stopping = new AbortController()
    const storing = inOrder(`creditFile/${esId}/photos`, () => store(stopping.signal), { putRight })
    await within(PATIENCE_MS, storing).finally(() => stopping.abort())
  }

  async function saveAll() {
    if (!photos.data) return
    show(photos.data.urls)
    try {
      // The user may change more meanwhile.
      while (!isSaved()) await storeInTime()
      keepUnsaved()
    } catch (error) {
      toastError(error, '照片保存失败，请重试')
      show(photos.data.urls, true)
    }
  }

  let running: Promise<void> | undefined
  /** Sends what is on the screen until the server has it. What it refuses stays there for another try. */
  const save = (): Promise<void> => (running ??= saveAll().finally(() => (running = undefined)))

  // Whatever changes them, the user or what was kept from an earlier time.
  watch(
    () => photos.data?.urls,
    () => void save(),
    { flush: 'sync' },
  )
  void photos.run()

  return {
    photos,
    isSaved,
    save,
    change(urls: string[]) {
      // Another request may be under way, and the app be closed before the next.
      keepUnsaved({ urls, states: held })
      show(urls)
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
