import { fieldsOf, textOf } from '@/core/answer'
import { storage } from '@/platform/storage'

/** What users call identities that have no title of their own. The server takes such a name only with a proof; until then the phone knows it. */
const KEY = 'identityOwnNames'
export const keepOwnName = (id: number, name: string): boolean => storage.set(KEY, { ...fieldsOf(storage.get(KEY)), [id]: name })
export const ownNameOf = (id: number): string => textOf(fieldsOf(storage.get(KEY))[id])
