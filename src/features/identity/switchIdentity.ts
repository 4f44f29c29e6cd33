import { getAccountIdentityList, identityInUse, switchAccountIdentity, type AccountIdentity } from '@/api/identity'
import { fieldsOf, isOk } from '@/core/answer'
import { appEvents } from '@/core/events'
import { markIdentityInUse } from '@/core/session'
import { toastError } from '@/core/toasts'
import { translateText } from '@/i18n'
import { showOverlay } from '@/platform/feedback'
import { storage } from '@/platform/storage'

/** Remembers the identity that the server has in use, for all that adapts to a person or a company. */
export function storeCurrentIdentity(entry: AccountIdentity): void {
  const { identityId, identityType, identityName, mainTitle, subTitle, avatar } = entry
  storage.set('currentIdentity', { identityType, identityId, identityName, nickName: mainTitle, subTitle, avatar })
  if (avatar) storage.set('avatar', avatar)
  markIdentityInUse(entry)
  appEvents.emit('identityChange')
}

/** The server may have another identity in use than this phone remembers. */
export async function syncCurrentIdentity(): Promise<void> {
  const inUse = identityInUse(await getAccountIdentityList())
  if (!inUse) return
  const { identityType, identityId } = inUse
  storage.set('currentIdentity', { ...fieldsOf(storage.get('currentIdentity')), identityType, identityId })
}

/** Lets the user act under another identity. False when that did not work; the user has then been told why. */
export async function switchIdentity(entry: AccountIdentity): Promise<boolean> {
  const endOverlay = showOverlay(translateText('切换身份中...'))
  try {
    const answer = await switchAccountIdentity(entry)
    if (isOk(answer)) storeCurrentIdentity(entry)
    else toastError(answer, '切换失败')
    return isOk(answer)
  } catch (failure) {
    toastError(failure, '切换失败，请重试')
    return false
  } finally {
    endOverlay()
  }
}
