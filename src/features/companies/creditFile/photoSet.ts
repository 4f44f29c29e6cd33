import { watch } from 'vue'
import { deleteEnterpriseImage, getCompanyPhotos, saveEnterpriseImage } from '@/api/credit'
import { joinedList } from '@/core/leaving'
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

/** The sets on their way to the server, by their owner. They go on when their page is left. */
const saving = new Map<string, Promise<void>>()

/**
 * The photos of a company, stored whenever they change: one request at a time, and of the changes meanwhile only the newest. The
 * server adds to the record that it has, so that a list without one of its photos takes a new one. A set that did not get through is
 * kept, and what the user has changed in it is sent when it is next opened.
 */
export function usePhotoSet(esId: string) {
  const owner = `${session.accountId}/${esId}`
  const keepUnsaved = (set?: UnsavedSet) => storage.set(UNSAVED_KEY, { ...unsavedSets(), [owner]: set })

  let recordId = ''
  /** All that the server may hold. One alone is certain, unless the server has to be asked first. */
  let states: string[][] = []
  let isUncertain = false

  async function read(): Promise<string[]> {
    const { id, urls } = await getCompanyPhotos(esId)
    recordId = id
    states = [urls]
    isUncertain = false
    return urls
  }

  const photos = useLoad(async () => {
    await saving.get(owner)
    const urls = await read()
    const unsaved = unsavedSets()[owner]
    return { urls: unsaved ? joinedList(unsaved.urls, unsaved.states ?? [[]], urls) : urls, unsaved: false }
  })
  watch(
    () => photos.data?.urls,
    () => void save(),
    { flush: 'sync' },
  )
  void photos.run()

  /** The app may be closed before the server has answered. */
  function mayHold(urls: string[]) {
    states = [...states, urls]
    keepUnsaved({ urls: photos.data!.urls, states })
  }

  /** Answers the id of the record that holds them then. */
  async function send(urls: string[], isGivenUp: () => boolean): Promise<string> {
    if (states.flat().some(url => !urls.includes(url))) {
      const id = recordId || (await getCompanyPhotos(esId)).id
      mayHold([])
      if (id) await deleteEnterpriseImage(id)
    }
    if (!urls.length || isGivenUp()) return ''
    mayHold(urls)
    return saveEnterpriseImage(esId, urls)
  }

  /** Waits only so long. What the server takes later than that may have come over a newer set. */
  async function sendInTime(urls: string[]) {
    let isGivenUp = false
    const sending = send(urls, () => isGivenUp)
    try {
      recordId = await within(PATIENCE_MS, sending)
      states = [urls]
    } catch (failure) {
      isGivenUp = true
      const putRight = async () => {
        await saving.get(owner)
        mayHold([])
        mayHold(urls)
        isUncertain = true
        await save()
      }
      void sending.then(putRight, late => (late === failure ? undefined : putRight()))
      throw failure
    }
  }

  /** Answers whether the server has what is on the screen. */
  const isSaved = (): boolean => !photos.data || (!isUncertain && photos.data.urls.join() === states[0]?.join())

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
      while (!isSaved()) {
        if (isUncertain) {
          const before = states
          const now = await read()
          photos.data = { urls: joinedList(photos.data.urls, before, now), unsaved: false }
        } else await sendInTime(photos.data.urls)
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
