import {
  accepted,
  fieldsOf,
  firstOf,
  isOk,
  isRecord,
  listOf,
  numberOf,
  numericId,
  rowsOf,
  textOf,
  type Fields,
  type NumericId,
} from '@/core/answer'
import { httpGet, httpPost } from '@/core/request'

/** A tag that people describe themselves with, or a kind of tags. */
export interface SocialTagNode {
  id: string
  name: string
  children: SocialTagNode[]
  /** One of its own, not a kind of others, and still in use. */
  isTag: boolean
  selected: boolean
}

/** Stands among the tags of a kind for having no wish at all. */
export const ANY_TAG = '不限'

const NAMES = ['name', 'tagName', 'tag_name', 'label', 'title', 'text', 'value']
const CHILDREN = ['children', 'childList', 'childTagList', 'tagList', 'tags', 'list', 'options']

const YES: readonly unknown[] = [true, 1, '1']
const isYes = (value: unknown, whenAbsent = false) => (value === undefined || value === null ? whenAbsent : YES.includes(value))

const nodeOf = (source: unknown): Fields => (isRecord(source) ? source : { name: source })

/** Siblings stand in their own order; what has neither id nor name is left out with all below it. */
export function readTagNodes(source: unknown): SocialTagNode[] {
  if (!Array.isArray(source)) return []
  return source
    .map(nodeOf)
    .toSorted((a, b) => numberOf(a.sortNo) - numberOf(b.sortNo))
    .map(node => {
      const name = textOf(...NAMES.map(field => node[field]))
      const children = readTagNodes(firstOf(...CHILDREN.map(field => node[field])))
      const isDeleted = node.deleted === true || node.isDeleted === true || isYes(node.delFlag)
      return {
        id: textOf(node.id, node.tagId, name),
        name,
        children,
        isTag: !children.length && isYes(node.isLeaf, true) && isYes(node.status, true) && !isDeleted,
        selected: isYes(node.selected) || node.selected === 'true',
      }
    })
    .filter(({ name }) => name)
}

/** A node and all below it, in the order of the screen. */
export const withDescendants = (nodes: readonly SocialTagNode[]): SocialTagNode[] =>
  nodes.flatMap(node => [node, ...withDescendants(node.children)])

/** Ids as the server wants them: each once, and numbers as numbers. */
export const tagIdsOf = (tags: readonly SocialTagNode[]): NumericId[] => [...new Set(tags.map(({ id }) => id))].map(numericId)

const LISTS = ['tree', 'tagTree', 'tagList', 'list', 'records', 'children', 'rows']

/** All tags that there are; `selected` marks those of the signed-in user. */
export async function getSocialTagTree(): Promise<SocialTagNode[]> {
  const answer = await httpGet('/client/mine/social/tag/tree', undefined, { silent: true })
  const data = fieldsOf(answer).data ?? answer
  return readTagNodes(Array.isArray(data) ? data : firstOf(...LISTS.map(field => fieldsOf(data)[field])))
}

/** The user's tags are these from now on, and no others. */
export const saveSocialTags = async (tags: readonly SocialTagNode[]): Promise<unknown> =>
  taken(await httpPost('/client/mine/social/tag/save', { tagIds: tagIdsOf(tags) }, { silent: true }))

/** These paths may answer a success with nothing at all. */
const taken = (answer: unknown) => accepted(answer, { zero: true, flags: true, absent: !answer })

/** Whom the user wants to meet, and what there is to choose from. */
interface SocialFilterSetting {
  /** The level of an entrepreneur, from "V1" to "V7". */
  level: string
  directions: { value: string; label: string; description: string }[]
  genders: { value: string; label: string }[]
  direction: string
  gender: string
  tagIds: string[]
  tagTree: SocialTagNode[]
}

const choicesIn = (list: unknown) =>
  rowsOf(list).map(({ value, label, description }) => ({
    value: textOf(value),
    label: textOf(label),
    description: textOf(description),
  }))

export async function getSocialFilterSetting(): Promise<SocialFilterSetting> {
  const answer = await httpGet('/client/social/profile/filter/setting', undefined, { silent: true })
  const { data } = fieldsOf(answer)
  if (!data && !isOk(answer, { zero: true })) throw answer
  const setting = fieldsOf(data)
  return {
    level: textOf(fieldsOf(setting.currentMember).levelCode).toUpperCase(),
    directions: choicesIn(setting.socialDirectionOptions),
    genders: choicesIn(setting.genderPreferenceOptions),
    direction: textOf(setting.selectedSocialDirection),
    gender: textOf(setting.selectedGenderPreference),
    tagIds: listOf(setting.selectedTagIds)
      .map(id => textOf(id))
      .filter(Boolean),
    tagTree: readTagNodes(setting.tagTree),
  }
}

export const saveSocialFilterSetting = async (
  socialDirection: string,
  genderPreference: string,
  tags: readonly SocialTagNode[],
): Promise<unknown> => {
  const setting = { socialDirection, genderPreference, tagIds: tagIdsOf(tags) }
  return taken(await httpPost('/client/social/profile/filter/save', setting, { silent: true }))
}
