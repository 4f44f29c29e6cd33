import type { SocialTag } from '@/api/socialProfiles'
import { withDescendants, type SocialTagNode } from '@/api/socialTags'

/** The tags by the kinds that the server knows, and at last those that belong to none. A tag may belong to several. */
export function groupTags(tags: readonly SocialTag[], kinds: readonly SocialTagNode[]): { name: string; tags: string[] }[] {
  const groups = kinds.map(kind => {
    const known = withDescendants(kind.children)
    return { name: kind.name, tags: tags.filter(tag => known.some(({ id, name }) => id === tag.id || name === tag.name)) }
  })
  const others = tags.filter(tag => !groups.some(group => group.tags.includes(tag)))
  return [...groups, { name: '其他标签', tags: others }]
    .filter(group => group.tags.length)
    .map(group => ({ ...group, tags: group.tags.map(({ name }) => name) }))
}
