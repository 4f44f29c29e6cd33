import { Bookmark, Share2, ThumbsDown, ThumbsUp } from 'lucide-static'
import { INTERACTIONS, isInteractionOk } from '@/api/careerItems'
import { firstOf, type Fields } from '@/core/answer'
import { inOrder } from '@/core/inOrder'
import { toastError } from '@/core/toasts'

/** What readers do with something published, and where it holds whether the user has, and how many have. */
export const REACTIONS = {
  collect: { label: '收藏', icon: Bookmark, state: 'isCollect', count: 'collectCount' },
  like: { label: '点赞', icon: ThumbsUp, state: 'isLike', count: 'likeCount' },
  dislike: { label: '踩', icon: ThumbsDown, state: 'isDislike', count: 'dislikeCount' },
  share: { label: '分享', icon: Share2, state: 'isShare', count: 'shareCount' },
} as const satisfies Record<keyof typeof INTERACTIONS, object>

export type Reaction = keyof typeof REACTIONS
type Sets = (typeof REACTIONS)[Reaction]

/** Not everything can be shared. */
export type Reacted = Record<Exclude<Sets['state'], 'isShare'>, boolean> &
  Record<Exclude<Sets['count'], 'shareCount'>, number> & { isShare?: boolean; shareCount?: number }

/** What the user has done with an item, as its record says; undefined where that does not tell. */
export function reactionsIn(record: Fields = {}): Pick<Reacted, 'isLike' | 'isDislike' | 'isCollect'> | undefined {
  const { isLike, isDisLike, isDislike = isDisLike, isCollect } = record
  if (firstOf(isLike, isDislike, isCollect) === undefined) return undefined
  return { isLike: isLike === true, isDislike: isDislike === true, isCollect: isCollect === true }
}

/** Rejects with an answer that tells of no success. */
export async function agreed(request: Promise<unknown>, isDone = isInteractionOk): Promise<unknown> {
  const answer = await request
  if (!isDone(answer)) throw answer
  return answer
}

/** Something on the server that users react to. */
interface ReactionTarget {
  name: string
  /** How things stand; undefined where nobody can tell. */
  read: () => Promise<Partial<Reacted> | undefined>
  /** Changes the reaction of that number in `INTERACTIONS` to the other of its two states, whichever it has. */
  change: (type: number) => Promise<unknown>
  /** Shows anew how things stand: what is shown may be wrong. */
  reload: () => unknown
}

type Wanted = Partial<Record<Reaction, boolean>>

/** Has the server hold what is wanted. Another phone may have pressed, or a lost call have arrived: so it is looked first. */
async function store({ read, change }: ReactionTarget, wanted: Wanted): Promise<unknown> {
  const now = await read()
  let answer: unknown
  for (const kind of Object.keys(wanted) as Reaction[])
    if (now?.[REACTIONS[kind].state] !== wanted[kind]) answer = await change(INTERACTIONS[kind])
  return answer
}

function show(item: Partial<Reacted>, wanted: Wanted) {
  for (const [kind, isOn] of Object.entries(wanted)) {
    const { state, count } = REACTIONS[kind as Reaction]
    if (!!item[state] === isOn) continue
    item[state] = isOn
    item[count] = Math.max(0, (item[count] ?? 0) + (isOn ? 1 : -1))
  }
}

/** Presses of which nobody has heard yet: how many, and how things stood before them. */
interface Pressing {
  count: number
  before: Wanted
}
/** Of each item that is shown, by what they change. */
const pressings = new WeakMap<object, Map<string, Pressing>>()

interface ToggleOptions {
  /** Nobody reacts in both ways. */
  opposite?: Reaction
  /** Hears what the server says. */
  done?: (answer: unknown) => void
  failed?: string
}

/**
 * Shows at once that the user reacts to something, or does so no longer, while the server is told. When that fails, it is taken back
 * and said.
 */
export async function toggleReaction(
  item: Partial<Reacted>,
  kind: Reaction,
  target: ReactionTarget,
  { opposite, done = () => {}, failed = '操作失败' }: ToggleOptions = {},
): Promise<void> {
  const isOn = !item[REACTIONS[kind].state]
  const before: Wanted = { [kind]: !isOn, ...(opposite && { [opposite]: !!item[REACTIONS[opposite].state] }) }
  const wanted: Wanted = { ...(opposite && isOn && { [opposite]: false }), [kind]: isOn }
  show(item, wanted)
  const send = () => store(target, wanted)
  const record = `reactions/${target.name}/${opposite ? [kind, opposite].sort().join() : kind}`
  const ofItem = pressings.get(item) ?? new Map<string, Pressing>()
  const pressing = ofItem.get(record) ?? { count: 0, before }
  pressings.set(item, ofItem.set(record, pressing))
  pressing.count++
  try {
    done(await inOrder(record, send, { putRight: () => send().finally(target.reload) }))
    Object.assign(pressing.before, wanted)
  } catch (refusal) {
    // What was pressed since is still wanted.
    if (pressing.count === 1) show(item, pressing.before)
    toastError(refusal, failed)
    target.reload()
  } finally {
    if (!--pressing.count) ofItem.delete(record)
  }
}
