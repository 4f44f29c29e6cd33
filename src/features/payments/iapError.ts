import { fieldsOf, textOf } from '@/core/answer'

/** What a failure says, whoever reported it; empty when it says nothing. */
export const errorText = (error: unknown): string =>
  typeof error === 'object' ? textOf(fieldsOf(error).message, fieldsOf(error).msg) : textOf(error)

const CANCELLED = /SKErrorDomain.*Code=\s*2\b|SKErrorPaymentCancelled|\bpayment\s*cancelled/i
const LONGEST = 96

/** What to tell the user of a failed purchase; null when they cancelled it themselves. */
export function formatIapError(error: unknown, fallback: string): string | null {
  const text = errorText(error)
  if (Number(fieldsOf(error).code) === 2 || CANCELLED.test(text)) return null
  const line = text
    .split(/\r?\n/, 1)[0]!
    .trim()
    .replace(/^Payment_[^:]*:\s*/i, '')
  return (line.length > LONGEST ? `${line.slice(0, LONGEST - 1)}…` : line) || fallback
}
