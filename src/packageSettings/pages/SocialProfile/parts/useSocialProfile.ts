import { computed, reactive, ref } from 'vue'
import { getDigitalHuman } from '@/api/digitalHuman'
import { getMineSocialProfile, readMineSocialProfile, type MineSocialProfile } from '@/api/mineSocialProfile'
import { changesIn } from '@/core/changes'
import { ownKey } from '@/core/session'
import { useLoad } from '@/core/useLoad'
import { buildHeroMedia } from '@/features/people/personProfile'
import { storage } from '@/platform/storage'

const MOST_PHOTOS = 9

/** The form of what needs no review. */
const personalOf = ({ bio, knowledge, isVisible, showsRealName, digitalHumanTalks, media }: MineSocialProfile) => {
  const shown = buildHeroMedia({ photoList: media })
  const urlsOf = (wanted: 'image' | 'video') => shown.filter(({ type }) => type === wanted).map(({ url }) => url)
  const [video = ''] = urlsOf('video')
  return { bio, knowledge, isVisible, showsRealName, digitalHumanTalks, photos: urlsOf('image').slice(0, MOST_PHOTOS), video }
}

export type PersonalValues = ReturnType<typeof personalOf>
export type DigitalHumanCheck = ReturnType<typeof useSocialProfile>['digitalHuman']

const factsOf = ({ birthPlace, graduationSchool, occupation }: MineSocialProfile) => ({
  birthPlace,
  graduationSchool,
  occupation,
})

/** What is to be reviewed, as a text that tells one state from another. */
const reviewMark = ({ deeds, news }: MineSocialProfile, facts: ReturnType<typeof factsOf>): string =>
  JSON.stringify([Object.values(facts).map(fact => fact.trim()), deeds, news])

/** A form of the profile: whatever the user has not touched follows the server. */
function draftOf<Values extends object>(
  part: string,
  read: (profile: MineSocialProfile) => Values,
  lists?: (keyof Values & string)[],
) {
  const values = reactive(read(readMineSocialProfile(undefined))) as Values
  return { part, values, read, ...changesIn(values, lists) }
}

type Draft<Values extends object> = ReturnType<typeof draftOf<Values>>

/** The user's social profile with the drafts of both of its forms. */
export function useSocialProfile() {
  const personal = draftOf('personal', personalOf, ['photos'])
  const facts = draftOf('facts', factsOf)
  /** What the last review was about. The phone remembers it while something else stands there. */
  const reviewedKey = ownKey('reviewedProfile')
  const reviewed = ref(storage.get<string>(reviewedKey))
  const restartReview = () => {
    reviewed.value = undefined
    storage.remove(reviewedKey)
  }

  const profile = useLoad(async () => {
    const loaded = await getMineSocialProfile()
    personal.follow(personalOf(loaded))
    facts.follow(factsOf(loaded))
    // Its answer may have been lost.
    if (profile.data && profile.data.review !== 'reviewing' && loaded.review === 'reviewing') restartReview()
    const mark = reviewMark(loaded, factsOf(loaded))
    reviewed.value ??= mark
    if (reviewed.value === mark) storage.remove(reviewedKey)
    else storage.set(reviewedKey, reviewed.value)
    return loaded
  })
  /** Saves what was changed in one of the forms, and leaves the rest as it is. */
  const save = <Values extends object>(
    { part, read, save }: Draft<Values>,
    send: (values: Values, changed: Partial<Values>) => Promise<unknown>,
    stopped: AbortSignal,
  ): Promise<unknown> =>
    save({ record: 'socialProfile', part, load: async () => read(await getMineSocialProfile()), send, stopped })

  const digitalHuman = useLoad(async () => {
    const human = await getDigitalHuman(profile.data?.clientAccountId)
    return !human ? 'missing' : human.isReady ? 'ready' : 'unfinished'
  })

  return {
    profile,
    personal,
    facts,
    save,
    digitalHuman,
    isVerified: computed(() => !!profile.data?.realName && profile.data.identity === 'verified'),
    /** Something was changed since the last review. */
    isUnreviewed: computed(() => !!profile.data && reviewMark(profile.data, facts.values) !== reviewed.value),
    /** The next state that comes from the server is the one under review. */
    restartReview,
  }
}
