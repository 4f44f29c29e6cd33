import { toRaw } from 'vue'
import type { Part } from './types'

const kept = new WeakMap<object, Map<string, unknown>>()

/**
 * What a card has to remember beside its part, such as a form that the user is filling in. Messages are drawn only while they are
 * near the screen; this stays as long as the part. It is made when it is first asked for.
 */
export function keepWithPart<Memory>(part: Part, name: string, make: () => Memory): Memory {
  const memories = kept.get(toRaw(part)) ?? new Map<string, unknown>()
  kept.set(toRaw(part), memories)
  if (!memories.has(name)) memories.set(name, make())
  return memories.get(name) as Memory
}
