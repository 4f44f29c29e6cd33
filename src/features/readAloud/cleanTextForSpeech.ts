import { spaceOfTag } from '@/features/answers/inlineMarks'
import { plainTextOf, withoutReferences } from '@/features/answers/plainText'

/** Lines that only a program reads. */
const CODE_LINES = [
  /^(?:```|~~~)/,
  /^(?:import|from|def|class|return|const|let|var|function)\b/i,
  /^[a-z_$][\w$]*\s*=/i,
  /^[a-z_$][\w$]*\s*\([^)]*\)$/i,
  /^[^\u3400-\u9fff]*$(?<=(?:[{}()[\];=<>_/\\].*){3})/,
]
const isCode = (line: string): boolean => CODE_LINES.some(kind => kind.test(line))

/** What of an answer can be spoken: neither tags nor code, and none of its marks. */
export const cleanTextForSpeech = (text: string): string =>
  plainTextOf(
    withoutReferences(text)
      .replace(/<[^>]*>|[<>]/g, tag => spaceOfTag(tag) && ' ')
      .replace(/^(```|~~~)[^]*?(?:^\1.*$|$(?![^]))/gm, '\n')
      .replace(/^(?: {4}|\t).*$/gm, '')
      .split('\n')
      .map(line => line.trim())
      .filter(line => line && !isCode(line))
      .join('\n'),
  )
    // Between the cells of a table.
    .replace(/ \| /g, '，')
    .replace(/[ \t]+/g, ' ')
