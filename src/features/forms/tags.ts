/** What a tag says until the user has named it. */
export const NEW_TAG = '新标签'
export const MAX_TAG_LENGTH = 8

/** The tags that say something. */
export const realTags = (tags: readonly string[]): string[] => tags.filter(tag => !['', NEW_TAG].includes(tag.trim()))
