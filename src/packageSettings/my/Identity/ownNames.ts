import { fieldsOf, textOf, type NumericId } from '@/core/answer'
import { ownKey } from '@/core/session'
import { storage } from '@/platform/storage'

/** What users call identities that have no title of their own. The server takes such a name only with a proof; until then the phone knows it. */
const keyOf = () => ownKey('identityOwnNames')
const ownNames = () => fieldsOf(storage.get(keyOf()))
export const keepOwnName = (id: NumericId, name: string): boolean => storage.set(keyOf(), { ...ownNames(), [id]: name })
export const ownNameOf = (id: NumericId): string => textOf(ownNames()[id])
