import { dataOf, fieldsOf, firstOf, isOk, isRecord, jsonOf, numberOf, rowsOf, textOf, type Fields } from '@/core/answer'
import { httpGet } from '@/core/request'

/** How others rate a person. */
export interface SocialScore {
  /** Out of five. */
  reputation: number
  strength: number
}

export async function getSocialProfileScore(id: string): Promise<SocialScore> {
  const answer = await httpGet('/client/social/profile/score', { id }, { silent: true, accept: { zero: true } })
  const data = dataOf(answer)
  if (!fieldsOf(answer).data) throw answer
  return {
    reputation: numberOf(data.reputationValue ?? data.reputation),
    strength: numberOf(data.strengthValue ?? data.power),
  }
}

export interface SocialTag {
  /** Empty for what people have written themselves. */
  id: string
  name: string
}

/** Something that somebody has done, or that the news say of them. */
export interface ProfileEntry {
  title: string
  note: string
  url?: string
}

/** What somebody tells everybody of themselves. */
export interface SocialProfile {
  tags: SocialTag[]
  gender: string
  age: string
  career: ProfileEntry[]
  realName: string
  birthPlace: string
  school: string
  occupation: string
  achievement: string
  news: ProfileEntry[]
}

/**
 * Under which names answers tell of somebody, the first that says something counting. The cards of the circle have `tagList`,
 * `deedList`, `newsReportList` and `identityName`; the elite account has `interestName`, `industryName` and `content`; the others
 * stand in the profile that comes with a friend's card, which has no settled form.
 */
const PROFILE_FIELDS = {
  tags: ['interestNamelist', 'tags', 'tagList', 'socialTags', 'labelList', 'hobbies', 'interestName', 'industryName', 'industry'],
  gender: ['gender'],
  age: ['age'],
  career: ['careerList', 'careerExperiences', 'careers', 'lifeExperiences', 'timeline', 'deedList', 'content'],
  realName: ['realName'],
  birthPlace: ['birthPlace'],
  school: ['graduationSchool', 'school', 'education'],
  occupation: ['occupation', 'job'],
  achievement: ['mainAchievement', 'achievement', 'identityName'],
  news: ['newsReportList', 'newsContent', 'newsList', 'newsReports', 'news'],
}

/** The entries of a list that may come as one, as its JSON, or as a list of such texts. */
function entriesOf(value: unknown): unknown[] {
  if (Array.isArray(value)) return value.flatMap(entriesOf)
  const parsed = jsonOf(value)
  if (Array.isArray(parsed)) return entriesOf(parsed)
  if (isRecord(parsed)) return [parsed]
  const text = textOf(value)
  // Broken JSON says nothing to a reader.
  return text && !/^[[{]/.test(text) ? [text] : []
}

const field = (entry: unknown, ...names: string[]): string => (isRecord(entry) ? textOf(...names.map(name => entry[name])) : '')

export function readSocialProfile(source: unknown): SocialProfile {
  const record = fieldsOf(source)
  const pick = (name: keyof typeof PROFILE_FIELDS) => firstOf(...PROFILE_FIELDS[name].map(one => record[one]))
  const ids = new Map(rowsOf(jsonOf(record.tagList)).map(tag => [field(tag, 'tagName'), field(tag, 'tagId', 'id')]))
  const tags = jsonOf(pick('tags')) ?? pick('tags')
  const names = (Array.isArray(tags) ? tags : textOf(tags).split(/[、,，]/))
    .map(tag => field(tag, 'name', 'label', 'tagName') || textOf(tag))
    .filter(Boolean)
  return {
    tags: [...new Set(names)].map(name => ({ id: ids.get(name) ?? '', name })),
    gender: textOf(pick('gender')),
    age: textOf(pick('age')),
    career: entriesOf(pick('career'))
      .map(entry => {
        const title = field(entry, 'title', 'name', 'event', 'companyName', 'position', 'content') || textOf(entry)
        const notes = [
          field(entry, 'company', 'organizationName'),
          field(entry, 'position'),
          field(entry, 'time', 'date', 'period'),
          field(entry, 'desc', 'description', 'summary', 'content'),
        ]
        return { title, note: notes.filter(note => note && note !== title).join(' · ') }
      })
      .filter(({ title }) => title),
    realName: textOf(pick('realName')),
    birthPlace: textOf(pick('birthPlace')),
    school: textOf(pick('school')),
    occupation: textOf(pick('occupation')),
    achievement: textOf(pick('achievement')),
    news: entriesOf(pick('news'))
      .map(entry => ({
        title: field(entry, 'title', 'content', 'name') || textOf(entry),
        note: field(entry, 'source', 'time', 'date'),
        url: field(entry, 'url', 'link', 'newsUrl'),
      }))
      .filter(({ title }) => title),
  }
}

/** Somebody as the elite network knows them. Rejects when it doesn't. */
export async function getNobleAccount(id: string): Promise<{ name: string; avatar: string; profile: SocialProfile }> {
  const answer = await httpGet(`/client/noble/account/${encodeURIComponent(id)}`, undefined, { silent: true, accept: true })
  const data = dataOf(answer)
  return {
    name: textOf(data.nickName, data.name),
    avatar: textOf(data.avatarUrl, data.avatar),
    profile: readSocialProfile(data),
  }
}

const personIn = (answer: unknown): Fields | undefined => (isOk(answer) && fieldsOf(answer).data ? dataOf(answer) : undefined)

/** All that somebody of the circle tells everybody; undefined when there is nobody. `unasked`: nobody waits for it. */
export const getSocialProfileDetail = async (targetClientAccountId: string, unasked = false): Promise<Fields | undefined> =>
  personIn(await httpGet('/client/social/profile/detail', { targetClientAccountId }, { unasked }))

/** The person whom the server suggests next, with what else it tells of them; undefined when there is nobody. */
export async function getNextPerson(after?: string, unasked = false): Promise<Fields | undefined> {
  const query = { direction: 'next', ...(after && { currentClientAccountId: after }) }
  const card = personIn(await httpGet('/client/social/profile/card', query, { unasked }))
  if (!card) return undefined
  return { ...card, ...(await getSocialProfileDetail(textOf(card.clientAccountId), true).catch(() => undefined)) }
}

/** People whom the user may want to know, as the server sends them. `filter`: "all", or those with a "verified" or "unverified" identity. */
export async function getDiscoverProfiles(query: {
  filter: string
  pageNum: number
  pageSize: number
}): Promise<{ rows: Fields[]; isLast: boolean }> {
  const answer = await httpGet('/client/social/profile/discover/list', query, { accept: true })
  return { rows: rowsOf(dataOf(answer).list), isLast: dataOf(answer).hasMore === false }
}
