import type { Person } from '@/api/im'

const letterOf = ({ remark, name }: Person): string => {
  const letter = (remark || name).slice(0, 1).toUpperCase()
  // "[" is the letter after Z.
  return /^[A-Z]$/.test(letter) ? letter : '['
}

/** Names in Latin letters first, by their first one; otherwise in their old order. */
export const byLetter = (people: readonly Person[]): Person[] =>
  people.toSorted((a, b) => letterOf(a).charCodeAt(0) - letterOf(b).charCodeAt(0))

export const hasText = ({ id, name, remark }: Person, text: string): boolean =>
  [id, name, remark].some(value => value.toLowerCase().includes(text.trim().toLowerCase()))
