import { inject, reactive, type InjectionKey } from 'vue'
import { fieldsOf, textOf } from '@/core/answer'
import { storage } from '@/platform/storage'

/** A picture or video that the AI made, on its way to the publishing form that opens next. */
interface PublishPrefillMedia {
  url: string
  mediaType: 'image' | 'video'
}

const STORAGE_KEY = 'executeRecordPublishPrefill'

export function savePublishPrefill({ url, mediaType }: { url: string; mediaType?: string }): void {
  if (url) storage.set(STORAGE_KEY, { url, mediaType: mediaType === 'video' ? 'video' : 'image' })
}

/** Whoever takes it uses it up, also when it cannot be used there. */
export function takePublishPrefill(): PublishPrefillMedia | undefined {
  const { url, mediaType } = fieldsOf(storage.get(STORAGE_KEY))
  storage.remove(STORAGE_KEY)
  return textOf(url) ? { url: textOf(url), mediaType: mediaType === 'video' ? 'video' : 'image' } : undefined
}

/** The lists of a page, by what they hold, that take over such media. */
interface PrefillFields {
  thumbnails?: string
  images?: string
  videos?: string
  /** A further picture of the item, which no control shows. */
  landing?: string
}

const ALL = { thumbnails: 'thumbnails', images: 'images', videos: 'videos' }

export const PUBLISH_PREFILL_FIELDS: Readonly<Record<string, PrefillFields>> = {
  financing: ALL,
  investment: { ...ALL, thumbnails: 'thumbnail', landing: 'landingPage' },
  tendering: { thumbnails: 'thumbnailPath' },
  partnership: ALL,
  supply: ALL,
  service: ALL,
  information: { thumbnails: 'thumbnailPath' },
  corporateInvestment: { ...ALL, landing: 'landingPages' },
  studentRecruitment: ALL,
  // The picture that a video gets as its cover is chosen by hand.
  videoNews: { videos: 'videos' },
  meetingCourtship: { ...ALL, landing: 'landingPages' },
  freeRelease: { images: 'images' },
}

/** Fields that hold what the AI made, and nothing else: "page/field". They outlive the page, which clears them when it opens. */
const locks = reactive(new Set<string>())

export const addPrefillLock = (page: string, field: string): unknown => page && field && locks.add(`${page}/${field}`)
export const hasPrefillLock = (page: string, field: string): boolean => locks.has(`${page}/${field}`)
export const removePrefillLock = (page: string, field: string): unknown => locks.delete(`${page}/${field}`)
export function clearPrefillLocks(page: string): void {
  for (const lock of locks) if (lock.startsWith(`${page}/`)) locks.delete(lock)
}

/** Puts what the AI made into the lists of a form that can hold it. */
export function applyPublishPrefill(values: Record<string, unknown>, page: string): void {
  const media = takePublishPrefill()
  const fields = PUBLISH_PREFILL_FIELDS[page]
  if (!media || !fields) return
  clearPrefillLocks(page)
  const { videos, thumbnails, images, landing } = fields
  for (const field of media.mediaType === 'video' ? [videos] : [thumbnails, images, landing]) {
    if (!field || !Array.isArray(values[field])) continue
    values[field] = [media.url]
    addPrefillLock(page, field)
  }
}

/** Tells the upload fields of a page under which name its locks stand. */
export const executeRecordPrefillPageKey: InjectionKey<string> = Symbol('prefill')
export const usePrefillPage = (): string => inject(executeRecordPrefillPageKey, '')
