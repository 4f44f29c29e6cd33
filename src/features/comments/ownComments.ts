import { fieldsOf, textOf } from '@/core/answer'
import { storage } from '@/platform/storage'

/** Every id under which the signed-in user may have written something. */
export function collectOwnUserIds(): Set<string> {
  const info = fieldsOf(storage.get('clientInfo'))
  const inner = fieldsOf(info.clientInfo)
  const data = fieldsOf(info.data)
  const ids = [
    inner.id,
    inner.ID,
    info.id,
    info.clientAccountId,
    fieldsOf(info.saTokenInfo).loginId,
    info.accountId,
    info.userId,
    data.id,
    data.clientAccountId,
    data.userId,
    fieldsOf(storage.get('im')).userID,
  ].map(id => textOf(id))
  return new Set(ids.filter(id => !['', 'null', 'undefined'].includes(id)))
}

/** Where no own id is known every comment counts as own: the server decides in the end. */
export function isOwnComment({ author }: { author: { userId: string } }): boolean {
  const own = collectOwnUserIds()
  return !own.size || own.has(author.userId)
}
