import { textOf } from '@/core/answer'
import { onSessionEnd } from '@/core/sessionLife'
import { storage } from '@/platform/storage'

const KEY = 'currentMemoryId'

export const newMemoryId = (): string => String(Date.now() + Math.floor(Math.random() * 1000))

/** The AI conversation that the user is in; empty when there is none. Old versions stored "null" for none. */
export function getCurrentMemoryId(): string {
  const id = textOf(storage.get(KEY))
  return id === 'null' || id === 'undefined' ? '' : id
}

const setCurrentMemoryId = (id: string): void => void storage.set(KEY, id)
export const clearCurrentMemoryId = (): void => storage.remove(KEY)
onSessionEnd(clearCurrentMemoryId)

/** The conversation that the user is in, begun if need be. */
export function currentAgentSessionId(): string {
  const known = getCurrentMemoryId()
  if (known) return known
  const id = newMemoryId()
  setCurrentMemoryId(id)
  return id
}
