import type { KnowledgeFile } from '@/api/knowledge'
import { numberOf } from '@/core/answer'

/** What a digital human can know, in characters. */
export const MAX_KNOWLEDGE_CHARS = 5000

const MOST_OF_A_DOCUMENT = 1500

/** How many characters of a file count: a text whole, of any other file half its bytes at most. */
const charsOf = ({ name, size }: KnowledgeFile): number =>
  /\.txt$/i.test(name) ? numberOf(size) : Math.min(MOST_OF_A_DOCUMENT, Math.floor(numberOf(size) / 2))

export const knowledgeChars = (files: readonly KnowledgeFile[]): number => files.reduce((sum, file) => sum + charsOf(file), 0)
