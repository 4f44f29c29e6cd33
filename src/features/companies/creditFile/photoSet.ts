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
  let states: string[][] = []
  /** What has left this page, and may arrive late. */
  const sent: string[][] = []

  const photos = useLoad(async () => {
    const { urls } = await getCompanyPhotos(esId)
    const unsaved = unsavedSets()[owner]
    states = unsaved ? (unsaved.states ?? [[]]) : [urls]
    return { urls: unsaved ? joinedList(unsaved.urls, states, urls) : urls, unsaved: false }
  })
  watch(
    () => photos.data?.urls,
    () => void save(),
    { flush: 'sync' },
  )
  void photos.run()

  /** The server adds to the record that it has, so that a list without one of its photos takes a new one. */
  async function store(stopped?: AbortSignal): Promise<void> {
    const { id, urls: now } = await getCompanyPhotos(esId)
    stopped?.throwIfAborted()
    const urls = joinedList(photos.data!.urls, states, now)
    if (urls.join() !== photos.data!.urls.join()) photos.data = { urls, unsaved: false }
    if (urls.join() !== now.join()) {
      const loses = now.some(url => !urls.includes(url))
      sent.push(urls)
      states = [...states, now, ...(loses ? [[]] : []), urls]
      // The app may be closed before the server has answered.
      keepUnsaved({ urls, states })
      if (loses) await deleteEnterpriseImage(id)
      stopped?.throwIfAborted()
      if (urls.length) await saveEnterpriseImage(esId, urls)
    }
    if (!stopped?.aborted) states = [urls]
  }

  /** A set that was given up has come over the newest. */
  async function putRight(): Promise<void> {
    states = [...states, [], ...sent]
    await store()
    if (isSaved()) keepUnsaved()
  }

  async function storeInTime(): Promise<void> {
    const stopping = new AbortController()
    const storing = inOrder(`creditFile/${esId}/photos`, () => store(stopping.signal), { putRight })
    await within(PATIENCE_MS, storing).finally(() => stopping.abort())
  }

  /** Answers whether the server has what is on the screen. */
  const isSaved = (): boolean => !photos.data || (states.length === 1 && photos.data.urls.join() === states[0]!.join())

  let running: Promise<void> | undefined

  /** Sends what is on the screen until the server has it. What it refuses stays there for another try. */
  const save = (): Promise<void> => (running ??= saveAll().finally(() => (running = undefined)))

  async function saveAll() {
    if (!photos.data) return
    photos.data = { ...photos.data, unsaved: false }
    try {
      while (!isSaved()) await storeInTime()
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
      // Another request may be under way, and the app be closed before the next.
      keepUnsaved({ urls, states })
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
