import { reactive } from 'vue'
import { getAccountIdentityList, identityInUse, switchAccountIdentity, type AccountIdentity } from '@/api/identity'
import { accepted, fieldsOf, rowsOf, type Fields } from '@/core/answer'
import { appEvents } from '@/core/events'
import { isSameIdentity, currentIdentity, type Identity } from '@/core/identity'
import { orDoneUnheard } from '@/core/orDone'
import { runAction } from '@/core/runAction'
import { onSessionEnd } from '@/core/sessionLife'
import { showToast } from '@/platform/feedback'
import { storage } from '@/platform/storage'

const withInUse = <T extends Identity>(list: readonly T[], inUse: Identity): T[] =>
  list.map(entry => ({ ...entry, currentSelected: isSameIdentity(entry, inUse) ? 0 : 1 }))

/** The stored sign-in answer lists the identities too. */
function markInUse(entry: AccountIdentity) {
  const answer = fieldsOf(storage.get('clientInfo'))
  for (const record of [answer, fieldsOf(answer.data)]) {
    if (!Array.isArray(record.identityList)) continue
    record.identityList = withInUse(rowsOf(record.identityList) as (Fields & Identity)[], entry)
    storage.set('clientInfo', answer)
  }
}

/** Remembers the identity that the server has in use, for all that adapts to a person or a company. */
export function storeCurrentIdentity(entry: AccountIdentity): void {
  const { identityId, identityType, identityName, mainTitle, subTitle, avatar } = entry
  storage.set('currentIdentity', { identityType, identityId, identityName, nickName: mainTitle, subTitle, avatar })
  if (avatar) storage.set('avatar', avatar)
  markInUse(entry)
  appEvents.emit('identityChange')
}

/** The identity in use has another picture from now on. */
export function storeAvatar(avatar: string): void {
  storage.set('currentIdentity', { ...fieldsOf(storage.get('currentIdentity')), avatar })
  storage.set('avatar', avatar)
  appEvents.emit('avatarChanged', avatar)
}

/** What the signed-in user may act as, the one in use first known after `syncCurrentIdentity`. */
export const identities = reactive({ list: [] as AccountIdentity[], inUse: undefined as AccountIdentity | undefined })
onSessionEnd(() => Object.assign(identities, { list: [], inUse: undefined }))

/** What the user has chosen last, and how many choices the server has taken. */
let newest: AccountIdentity | undefined
let switches = 0

/** The server may have another identity in use than this phone remembers. Rejects when it does not tell. */
export async function syncCurrentIdentity(): Promise<void> {
  const known = switches
  const list = await getAccountIdentityList()
  // The answer may be older than what the user has chosen meanwhile.
  if (known !== switches) return syncCurrentIdentity()
  const inUse = identityInUse(list)
  Object.assign(identities, { list, inUse })
  if (inUse && !isSameIdentity(inUse, currentIdentity())) storeCurrentIdentity(inUse)
}

/** Has the server act for this identity from now on. */
export async function actAs(entry: AccountIdentity): Promise<void> {
  newest = entry
  accepted(await switchAccountIdentity(entry))
  switches++
  if (newest !== entry) {
    // Nobody knows which of the two has reached the server last.
    await switchAccountIdentity(newest).catch(() => undefined)
    return syncCurrentIdentity()
  }
  Object.assign(identities, { list: withInUse(identities.list, entry), inUse: entry })
  storeCurrentIdentity(entry)
}

/** Lets the user act under another identity. False when that did not work; the user has then been told why. */
export function switchIdentity(entry: AccountIdentity): Promise<boolean> {
  async function isInUse() {
    await syncCurrentIdentity()
    return isSameIdentity(currentIdentity(), entry)
  }
  return runAction(() => orDoneUnheard(actAs(entry), isInUse), { during: '切换身份中...', failed: '切换失败，请重试' })
}

/**
 * Companies are founded and joined by people. Call this inside the sending, right before it: has the server act for the user as one, and
 * rejects when it does not.
 */
export async function actAsPerson(stopped: AbortSignal): Promise<void> {
  await syncCurrentIdentity()
  if (identities.inUse?.identityType === 'COMPANY') {
    const person = identities.list.find(({ identityType }) => identityType === 'PERSON')
    if (!person) throw { message: '未找到个人身份' }
    await actAs(person)
    showToast('已切换到个人身份')
  }
  stopped.throwIfAborted()
}

/** The same before a page opens. False when it did not work; the user has then been told why. */
export const ensurePersonIdentity = (): Promise<boolean> => runAction(actAsPerson, { failed: '切换失败，请重试' })
