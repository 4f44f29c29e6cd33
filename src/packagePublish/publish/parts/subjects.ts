import { reactive } from 'vue'
import { getAccountIdentityList } from '@/api/identity'
import { onSessionEnd } from '@/core/session'

/** In whose name an item is published: the user's own, a company's, or any other. */
export interface Subject {
  /** Absent for the user's own. */
  name?: string
  /** The user types the name, whatever it is. */
  isTyped?: boolean
  /** The item names nobody, and goes on doing so until the user chooses. */
  isUnset?: boolean
}

/** The names that the user may publish in. */
export const ownSubjects = reactive({ hasPerson: false, person: '', companies: [] as string[] })
const clear = () => Object.assign(ownSubjects, { hasPerson: false, person: '', companies: [] })
onSessionEnd(clear)

export async function loadOwnSubjects(): Promise<void> {
  clear()
  const identities = await getAccountIdentityList().catch(() => [])
  const person = identities.find(({ identityType }) => identityType === 'PERSON')
  Object.assign(ownSubjects, {
    hasPerson: !!person,
    person: person?.mainTitle ?? '',
    companies: identities
      .filter(({ identityType, verifyStatus }) => identityType === 'COMPANY' && verifyStatus === '已认证')
      .map(({ enterpriseName }) => enterpriseName)
      .filter(Boolean),
  })
}

/** What the server is told; empty for nothing. */
export const subjectName = ({ name, isUnset }: Subject): string => (isUnset ? '' : (name ?? ownSubjects.person).trim())
