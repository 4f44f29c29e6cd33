import { computed } from 'vue'
import { useLoad } from '@/core/useLoad'
import { identities, syncCurrentIdentity } from '@/features/identity/switchIdentity'

/** The one in whose name an item is published: the user, a company, or anybody else. */
export interface Subject {
  /** Absent for the user's own. */
  name?: string
  /** The user types the name, whatever it is. */
  isTyped?: boolean
}

/** The names that the user may publish in: their own, if they have any, and those of their verified companies. */
export const ownSubjects = computed(() => ({
  person: identities.list.find(({ identityType }) => identityType === 'PERSON')?.mainTitle,
  companies: identities.list
    .filter(one => one.identityType === 'COMPANY' && one.verifyStatus === /* sent */ '已认证')
    .map(({ enterpriseName }) => enterpriseName)
    .filter(Boolean),
}))

/** Fetches the identities whose names these are. */
export const subjectNames = useLoad(syncCurrentIdentity)
export const areNamesMissing = computed(() => !identities.list.length && (subjectNames.loading || subjectNames.failed))

/** The name that is sent to the server; may be empty. */
export const subjectName = ({ name = ownSubjects.value.person ?? '' }: Subject): string => name.trim()
