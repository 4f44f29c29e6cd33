/*
 * Keeps friendship as mirrored entries in both members' `friends` maps. `askFriendship` stores a
 * pending request and calls the `onRequest` listeners; `answerRequest` settles it and, if
 * accepted, goes through `befriend`, which fires `onFriendship`, and then delivers the greeting as
 * a message from the asker. `unfriend` undoes both entries.
 */
import { ChatError, requests, tell, type FriendRequest, type Member } from './members'
import { deliver } from './talks'

/** Hear of every new friend, once for each side. */
export const onFriendship = new Set<(one: Member, other: Member) => void>()

export const befriend = (one: Member, other: Member): void => {
  for (const [member, friend] of [
    [one, other],
    [other, one],
  ] as const) {
    // A side that already has the entry keeps its remark and its listeners aren't called again.
    if (member.friends.has(friend)) continue
    member.friends.set(friend, { remark: '' })
    for (const listener of onFriendship) listener(member, friend)
  }
  tell([one, other], 'FRIEND_LIST_UPDATED')
}

/** Hear of every new request. */
export const onRequest = new Set<(request: FriendRequest) => void>()

export function askFriendship(from: Member, to: Member, greeting = ''): void {
  if (from === to) throw new ChatError(70109, '不能添加自己为好友')
  if (from.friends.has(to)) throw new ChatError(70514, '对方已经是您的好友')
  if (to.blocked.has(from) || from.blocked.has(to)) throw new ChatError(70107, '对方设置为禁止加为好友')
  const text = greeting || '请求添加您为好友'
  // Asking again while a request is pending renews its greeting and time in place, so no second
  // entry appears and `onRequest` stays silent.
  const open = requests.find(request => request.from === from && request.to === to && request.status === 'Pending')
  if (open) return void Object.assign(open, { greeting: text, time: Date.now() })
  const request: FriendRequest = { id: requests.length + 1, from, to, greeting: text, time: Date.now(), status: 'Pending' }
  requests.push(request)
  for (const listener of onRequest) listener(request)
}

export function answerRequest(request: FriendRequest, status: FriendRequest['status']): void {
  if (request.status !== 'Pending') throw new ChatError(500, '该申请已处理')
  request.status = status
  if (status !== 'Accepted') return
  befriend(request.from, request.to)
  deliver(request.from, { to: request.to.id, conversationType: 'C2C', type: 'TIMTextElem', payload: { text: request.greeting } })
}

export function unfriend(member: Member, peer: Member): void {
  // `delete` returns false for a stranger, so the refusal comes before the peer's map is touched.
  if (!member.friends.delete(peer)) throw new ChatError(31704, '对方不是您的好友')
  peer.friends.delete(member)
  tell([member, peer], 'FRIEND_LIST_UPDATED')
}
