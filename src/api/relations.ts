import { dataOf, listOf, numberOf, numericId, rowsOf, textOf, type Fields } from '@/core/answer'
import { httpDelete, httpGet, httpPost } from '@/core/request'
import { avatarOf } from './im'

/** People whom the account has put on one of its lists. */
export interface FriendManageItem {
  id: string
  name: string
  avatar: string
  identity: string
}

const personOf = (row: Fields): FriendManageItem => ({
  id: textOf(row.friendAccountId),
  name: textOf(row.nickName),
  avatar: avatarOf(textOf(row.avatarUrl)),
  identity: textOf(listOf(row.industries)[0]) || '用户',
})

/** People without an id are left out: they could not be taken off the list. */
const peopleIn = async (path: string): Promise<FriendManageItem[]> =>
  rowsOf(await httpGet(path, undefined, { silent: true }))
    .map(personOf)
    .filter(({ id }) => Number(id))

/** Friends with whom the user only chats. */
export const listChatOnlyFriends = () => peopleIn('/client/my/getChat')
export const removeChatOnlyFriends = (ids: readonly string[]): Promise<unknown> =>
  httpPost('/client/my/getChat/delete', ids.map(numericId), { silent: true })

/** Whom the account has blocked. The chat service keeps a list of its own. */
export const listAccountBlacklist = () => peopleIn('/client/my/getBlacklist')
export const removeFromAccountBlacklist = (ids: readonly string[]): Promise<unknown> =>
  httpDelete('/client/my/getBlacklist/delete', ids.map(numericId), { silent: true })

/** Somebody who follows the user, or whom the user follows. */
export interface Follow {
  id: string
  name: string
  avatar: string
  identityName: string
  followCount: number
  fanCount: number
}

const followsIn =
  (path: string) =>
  async (page: object): Promise<Follow[]> => {
    const answer = await httpGet(`/client/my/${path}`, page, { silent: true, accept: true })
    return rowsOf(dataOf(answer).dataList).map(row => ({
      id: textOf(row.userId, row.id, row.fanId),
      name: textOf(row.nickName),
      avatar: avatarOf(textOf(row.avatarUrl)),
      identityName: textOf(row.identityName),
      followCount: numberOf(row.followCount),
      fanCount: numberOf(row.fanCount),
    }))
  }
const end = (path: string) => (id: string) =>
  httpDelete(`/client/my/${path}/${encodeURIComponent(id)}`, undefined, { silent: true, accept: true })

export const listFollows = followsIn('follows')
export const unfollowUser = end('unfollow')
export const listFans = followsIn('listFans')
export const removeFan = end('removeFan')
