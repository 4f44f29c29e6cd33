import type { IdentityProof } from '@/api/identity'
import { fieldsOf, textOf, type NumericId } from '@/core/answer'
import type { PageQuery } from '@/platform/pages'
import { storage } from '@/platform/storage'

/** An identity on its way to the server. */
interface IdentityDraft {
  orgName: string
  jobTitle: string
  /** The id of the title in the dictionary. */
  personIdentityItemId: string
  parentRoleName: string
  uploadedFiles: IdentityProof[]
  fromGuide: boolean
  isSocialProfileEntry: boolean
  /** The identity as the server has it, once it does. */
  saved?: { id: NumericId; orgName: string }
}

const KEY = 'identityAuthDraft'

export const keepIdentityDraft = (draft: IdentityDraft): boolean => storage.set(KEY, draft)
/** Drops the draft, and what the page before has left for it. */
export const dropIdentityDraft = (): void => [KEY, 'selectedJobTitle', 'parentRoleName'].forEach(key => storage.remove(key))

/** Goes on where the user left for the real-name page, or begins with what they chose on the page before. */
export function openIdentityDraft({ resumeIdentityAuth, fromGuide, from }: PageQuery): IdentityDraft {
  const kept = resumeIdentityAuth === '1' ? storage.get<IdentityDraft>(KEY) : undefined
  if (kept && Array.isArray(fieldsOf(kept).uploadedFiles)) return kept
  return {
    orgName: '',
    jobTitle: textOf(storage.get('selectedJobTitle')),
    personIdentityItemId: textOf(storage.get('personIdentityItemId')),
    parentRoleName: textOf(storage.get('parentRoleName')),
    uploadedFiles: [],
    fromGuide: fromGuide === 'true',
    isSocialProfileEntry: from === 'socialProfile',
  }
}
