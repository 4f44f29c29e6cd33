import { computed, reactive, watch } from 'vue'
import { getCareerItem, getCareerItemRows } from '@/api/careerItems'
import { fieldsOf, numberOf, splitTexts, textOf, type Fields } from '@/core/answer'
import { usePatience, type Standing } from '@/core/patience'
import { session } from '@/core/session'
import { reactToItem } from '@/features/items/itemActions'
import { CAREER_ITEM_STATUS } from '@/features/items/kinds'
import type { Reaction } from '@/features/items/reactions'
import { isEnglish } from '@/i18n'

const VIDEO = { segment: 'consult-videos', itemType: 'consult_video' }

/** A short film with all that stands over it, so that nothing of one ever shows over another. */
export interface FeedVideo extends Standing {
  id: string
  name: string
  description: string
  tags: string[]
  thumbnailPath: string
  videoPath: string
  /** Lists tell neither where the film is nor what the chat service calls its publisher. */
  isWhole: boolean
  /** `userID` is what the chat service calls them. */
  publisher: { id: string; userID: string; name: string; avatar: string }
  isLike: boolean
  isCollect: boolean
  likeCount: number
  collectCount: number
  shareCount: number
  commentCount: number
  status: number
  /** Asks for all of it. Nobody hears of one that is only fetched `ahead`. */
  load(ahead?: boolean): Promise<void>
}

function readVideo(record: Fields) {
  const user = fieldsOf(record.userInfo)
  const counts = fieldsOf(record.interaction ?? record)
  return {
    id: textOf(record.id),
    name: textOf(record.name),
    description: textOf(record.description),
    tags: splitTexts(record.labels),
    thumbnailPath: textOf(record.thumbnailPath),
    publisher: {
      id: textOf(user.userId),
      userID: textOf(user.username),
      name: textOf(user.nickName, user.userName),
      avatar: textOf(user.avatar),
    },
    isLike: record.isLike === true,
    isCollect: record.isCollect === true,
    likeCount: numberOf(counts.likeCount),
    collectCount: numberOf(counts.collectCount),
    shareCount: numberOf(counts.shareCount),
    commentCount: numberOf(counts.commentCount),
    status: numberOf(record.status, -1),
  }
}

async function fetchFilm(id: string, ahead: boolean): Promise<Fields> {
  const record = id && (await getCareerItem(VIDEO.segment, id, ahead))
  if (!record) throw new Error()
  return record
}

/** How many films around the one in sight are asked for ahead. */
const AHEAD = { previous: 1, next: 10 }

/** The films that can be swiped through, beginning with one of them. `own`: the user's own, whatever their state. */
export function useVideoFeed(id: string, own: boolean) {
  function filmOf(row: Fields): FeedVideo {
    const film: FeedVideo = reactive({
      ...readVideo(row),
      videoPath: '',
      isWhole: false,
      loading: false,
      failed: false,
      reason: '',
      load: (ahead = false) => patience.ask(() => fetchFilm(film.id, ahead), take, { same: !film.isWhole }),
    })
    const patience = usePatience(film)
    function take(record: Fields) {
      Object.assign(film, readVideo({ ...record, id: film.id }), { videoPath: textOf(record.videoPath), isWhole: true })
      if (lacksList) void loadList()
    }
    return film
  }

  const opened = filmOf({ id })
  const feed = reactive({ videos: [opened], index: 0 })

  function show(index: number) {
    feed.index = index
    for (const video of feed.videos.slice(Math.max(0, index - AHEAD.previous), index + AHEAD.next + 1)) {
      if (!video.isWhole && !video.loading) void video.load(video !== feed.videos[index])
    }
  }

  /** It did not come: whoever gets a film again gets the others, too. */
  let lacksList = false
  async function loadList() {
    lacksList = false
    const query = { pageNum: 1, pageSize: 100, itemType: VIDEO.itemType }
    const { published } = CAREER_ITEM_STATUS
    const rows = await (own ? getCareerItemRows(query, '/ownRelease') : getCareerItemRows({ ...query, status: published })).catch(
      () => undefined,
    )
    if (!rows) {
      lacksList = true
      return
    }
    const listed = rows.map(filmOf).filter(({ status }) => own || status === published)
    const place = listed.findIndex(video => video.id === id)
    // The opened film keeps its place in the list; one that is not there comes first.
    const videos = place < 0 ? [opened, ...listed] : listed.map((video, i) => (i === place ? opened : video))
    const inSight = feed.videos[feed.index]!
    feed.videos = videos
    show(Math.max(0, videos.indexOf(inSight)))
  }

  show(0)
  if (id) void loadList()
  // What somebody has liked before shows once they have signed in.
  watch(
    () => session.accountId,
    user => user && feed.videos.filter(({ isWhole }) => isWhole).forEach(video => void video.load(true)),
  )

  return {
    feed,
    current: computed(() => feed.videos[feed.index]!),
    show,
    async toggle(video: FeedVideo, kind: Reaction) {
      await reactToItem({ id: video.id, segment: VIDEO.segment, reload: () => video.load() }, video, kind)
      // What was asked before, perhaps for a new comment, doesn't know of it; and what seems to have failed may be done.
      void video.load()
    },
  }
}

/** "1.5K" from a thousand on, "1.2W" from ten thousand, which English doesn't count in. */
export const formatActionCount = (count: number): string =>
  count < 1000
    ? String(count)
    : count < 10_000 || isEnglish()
      ? `${(count / 1000).toFixed(1)}K`
      : `${(count / 10_000).toFixed(1)}W`
