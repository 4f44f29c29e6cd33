import type { SocialTag, SocialTagGroup } from '@/api/socialProfiles'

/** The tags by the kinds that the server knows, and at last those that belong to none. A tag may belong to several. */
export function groupTags(tags: readonly SocialTag[], kinds: readonly SocialTagGroup[]): { name: string; tags: string[] }[] {
  const isIn = (kind: SocialTagGroup) => (tag: SocialTag) =>
    kind.tags.some(({ id, name }) => (!!id && id === tag.id) || name === tag.name)
  const others = tags.filter(tag => !kinds.some(kind => isIn(kind)(tag)))
  return [...kinds.map(kind => ({ name: kind.name, tags: tags.filter(isIn(kind)) })), { name: '其他标签', tags: others }]
    .filter(group => group.name && group.tags.length)
    .map(group => ({ ...group, tags: group.tags.map(({ name }) => name) }))
}
