import { fieldsOf, textOf } from '@/core/answer'
import { isRefusedByUser } from '@/platform/native/shell'

/** What a failure says, whoever reported it; empty when it says nothing. */
export const errorText = (error: unknown): string =>
  typeof error === 'object' ? textOf(fieldsOf(error).message, fieldsOf(error).msg) : textOf(error)

/** Apple has a number of its own for the user's no. */
const CANCELLED = /SKErrorDomain.*Code=\s*2\b/i
const LONGEST = 96

/** What to tell the user of a failed purchase; null when they cancelled it themselves. */
export function formatIapError(error: unknown, fallback: string): string | null {
  const text = errorText(error)
  const { name, code } = fieldsOf(error)
  if (Number(code) === 2 || CANCELLED.test(text) || isRefusedByUser({ name, code, message: text })) return null
  const line = text
    .split(/\r?\n/, 1)[0]!
    .trim()
    .replace(/^Payment_[^:]*:\s*/i, '')
  return (line.length > LONGEST ? `${line.slice(0, LONGEST - 1)}…` : line) || fallback
}
