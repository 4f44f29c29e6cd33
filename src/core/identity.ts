import { storage } from '@/platform/storage'
import { fieldsOf, textFields } from './answer'

/** As what an account acts: a person, or somebody of a company. */
export interface Identity {
  identityType: string
  identityId: string | number
}

/** A person and a company may share an id, which comes as a number or a text. */
export const isSameIdentity = (one: Identity, other: Identity): boolean =>
  one.identityType === other.identityType && String(one.identityId) === String(other.identityId)

/** Whom the user acts as, as far as this phone knows. All texts are empty before the first identity is chosen. */
export const currentIdentity = () =>
  textFields(fieldsOf(storage.get('currentIdentity')), ['identityType', 'identityId', 'avatar'])
