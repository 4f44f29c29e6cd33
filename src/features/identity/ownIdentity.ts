import { currentIdentity, isSameIdentity, type Identity } from '@/core/identity'
import { translateText } from '@/i18n'
import { confirm } from '@/platform/feedback'
import { actAs, identities, syncCurrentIdentity } from './switchIdentity'

/**
 * The server takes much of what is sent for the identity in use, and another phone may have changed that. Call this inside the sending,
 * right before it: when another identity is in use, the user is asked to switch back to `own`. Rejects unless it is in use then.
 */
export async function keepIdentity(own: Identity, stopped?: AbortSignal): Promise<void> {
  await syncCurrentIdentity()
  const { inUse, list } = identities
  if (own.identityId && inUse && !isSameIdentity(own, inUse)) {
    const entry = list.find(one => isSameIdentity(one, own))
    if (!entry) throw { message: '您已不能使用之前的身份' }
    const names = { own: entry.mainTitle, other: inUse.mainTitle }
    const isWanted = await confirm({
      title: '身份已切换',
      text: translateText('您正在为“{own}”操作，而当前身份是“{other}”。', names),
      confirmText: '切换并继续',
      cancelText: '取消',
    })
    if (!isWanted) throw { message: '没有提交' }
    await actAs(entry)
  }
  stopped?.throwIfAborted()
}

/**
 * What a form loads that belongs to the identity in use: later loads are for the same one. A form loads again before it saves, and so
 * never saves for another.
 */
export function forOneIdentity<T>(fetch: () => Promise<T>): () => Promise<T> {
  let own: Identity | undefined
  return async () => {
    if (own) {
      await keepIdentity(own)
      return fetch()
    }
    const [data] = await Promise.all([fetch(), syncCurrentIdentity()])
    own = currentIdentity()
    return data
  }
}
