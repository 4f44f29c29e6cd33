import { reactive } from 'vue'
import { getAccountIdentityList, identityInUse, switchAccountIdentity, type AccountIdentity } from '@/api/identity'
import { accepted, fieldsOf, textFields } from '@/core/answer'
import { appEvents } from '@/core/events'
import { runAction } from '@/core/runAction'
import { markIdentityInUse, onSessionEnd } from '@/core/session'
import { showToast } from '@/platform/feedback'
import { storage } from '@/platform/storage'

/** Remembers the identity that the server has in use, for all that adapts to a person or a company. */
export function storeCurrentIdentity(entry: AccountIdentity): void {
  const { identityId, identityType, identityName, mainTitle, subTitle, avatar } = entry
  storage.set('currentIdentity', { identityType, identityId, identityName, nickName: mainTitle, subTitle, avatar })
  if (avatar) storage.set('avatar', avatar)
  markIdentityInUse(entry)
  appEvents.emit('identityChange')
}

/** Whom the user acts as, as far as this phone knows. All texts are empty before the first identity is chosen. */
export const currentIdentity = () =>
  textFields(fieldsOf(storage.get('currentIdentity')), ['identityType', 'identityId', 'avatar'])

/** The identity in use has another picture from now on. */
export function storeAvatar(avatar: string): void {
  storage.set('currentIdentity', { ...fieldsOf(storage.get('currentIdentity')), avatar })
  storage.set('avatar', avatar)
  appEvents.emit('avatarChanged', avatar)
}

/** What the signed-in user may act as, the one in use first known after `syncCurrentIdentity`. */
export const identities = reactive({ list: [] as AccountIdentity[], inUse: undefined as AccountIdentity | undefined })
onSessionEnd(() => Object.assign(identities, { list: [], inUse: undefined }))

/** The server may have another identity in use than this phone remembers. Rejects when it does not tell. */
export async function syncCurrentIdentity(): Promise<void> {
  const list = await getAccountIdentityList()
  const inUse = identityInUse(list)
  Object.assign(identities, { list, inUse })
  const { identityId, identityType } = currentIdentity()
  if (inUse && (String(inUse.identityId) !== identityId || inUse.identityType !== identityType)) storeCurrentIdentity(inUse)
}

/** Lets the user act under another identity. False when that did not work; the user has then been told why. */
export async function switchIdentity(entry: AccountIdentity): Promise<boolean> {
  const send = async () => {
    accepted(await switchAccountIdentity(entry))
    const isEntry = (one: AccountIdentity) => one.identityId === entry.identityId && one.identityType === entry.identityType
    const list = identities.list.map(one => ({ ...one, currentSelected: isEntry(one) ? 0 : 1 }))
    Object.assign(identities, { list, inUse: entry })
    storeCurrentIdentity(entry)
  }
  return runAction(send, { during: '切换身份中...', failed: '切换失败，请重试' })
}

/** Companies are founded and joined by people. False when the user cannot act as one; they have then been told why. */
export async function ensurePersonIdentity(): Promise<boolean> {
  if (!identities.list.length) await syncCurrentIdentity().catch(() => undefined)
  if (identities.inUse?.identityType !== 'COMPANY') return true
  const person = identities.list.find(({ identityType }) => identityType === 'PERSON')
  const isPerson = !!person && (await switchIdentity(person))
  if (isPerson) showToast('已切换到个人身份')
  else if (!person) showToast('未找到个人身份')
  return isPerson
}
