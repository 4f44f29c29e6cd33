import { dataOf, fieldsOf, firstOf, isRecord, numberOf, rowsOf, textOf, timeOf, type Fields } from '@/core/answer'
import { ownImUserId } from '@/core/ownIds'
import { httpPost } from '@/core/request'
import { session } from '@/core/session'
import { readContactCard, type ContactCard } from '../contactCards'
import { readSocialProfile, type SocialProfile } from '../socialProfiles'
import { changed, getFromIm } from './requests'
import { readPerson, type Person } from './records'

const postToIm = (path: string, body: object, sets?: string): Promise<Fields> =>
  changed(httpPost(`/client/im/${path}`, body, { silent: true, sets }))

/** How the server writes down what the user does to somebody. */
const toPeer = (toAccount: string, text = '1') => ({ fromAccount: ownImUserId(), toAccount, msg: text })

export const getFriendList = async (): Promise<Person[]> =>
  rowsOf(await getFromIm('friendget', { id: ownImUserId() }, { accept: { zero: true, absent: true } })).map(readPerson)

export const deleteFriend = (userId: string): Promise<Fields> => postToIm('frienddelete', toPeer(userId))

/** The user's own name for a friend; an empty one takes it away. */
export const setFriendRemark = (targetUserId: string, remark: string): Promise<Fields> =>
  postToIm('friend/remark', { targetUserId, remark }, `remark/${targetUserId}`)

export interface FriendRequest {
  id: string
  /** The other one of the two. */
  person: Person
  greeting: string
  /** In milliseconds; 0 when unknown. */
  time: number
  status: 'pending' | 'accepted' | 'rejected' | 'ignored' | ''
  /** Friends of both. */
  mutualFriends: number
}

const STATES = ['pending', 'accepted', 'rejected', 'ignored'] as const

const requestReader =
  (otherFields: readonly string[]) =>
  (row: Fields): FriendRequest => {
    const status = textOf(row.status, row.applyStatus, 'pending').toLowerCase()
    return {
      id: textOf(row.id, row.requestId, row.applyId, row.recordId),
      person: readPerson({ ...row, userID: firstOf(...otherFields.map(field => row[field])), id: undefined }),
      greeting: textOf(row.msg, row.applyMsg, row.description),
      time: timeOf(firstOf(row.createTime, row.applyTime, row.createdAt)),
      status: STATES.find(state => state === status) ?? '',
      mutualFriends: numberOf(firstOf(row.mutualFriends, row.mutualCount)),
    }
  }

const ownQuery = () => (ownImUserId() ? { userId: ownImUserId() } : {})

/** What others ask of the user. */
export const getFriendRequests = async (): Promise<FriendRequest[]> =>
  rowsOf(await getFromIm('friend/requests/get', ownQuery())).map(
    requestReader(['fromAccount', 'requesterId', 'fromUserID', 'fromUserId', 'userID', 'applyUserId', 'userId']),
  )

/** What the user asks of others. */
export const getMyFriendRequests = async (): Promise<FriendRequest[]> =>
  rowsOf(await getFromIm('my/requests/get', ownQuery())).map(requestReader(['toAccount', 'userId', 'userID']))

/** Nothing calls this yet. */
export const getFriendRequestsCount = async (): Promise<number> =>
  Number(fieldsOf(await getFromIm('friend/requests/count', ownQuery())).data) || 0

export const dealFriendRequest = (requestId: string, accept: 'Accepted' | 'Rejected' | 'Ignored'): Promise<Fields> =>
  changed(getFromIm('friend/requests/deal', { requestId, accept }))

/** Servers read the greeting under either name. */
export const addFriendRequest = (userId: string, greeting: string): Promise<Fields> =>
  postToIm('friend/requests', { ...toPeer(userId, greeting), message: greeting })

/** Whom the user has blocked. Here, unlike in the paths around it, the server knows the user by their account. */
export const getBlackList = async (): Promise<Person[]> =>
  rowsOf(await getFromIm('blacklistget', { id: session.accountId })).map(readPerson)

export const addToBlackList = (userId: string): Promise<Fields> => postToIm('blacklistadd', toPeer(userId), `blacklist/${userId}`)
export const removeFromBlackList = (userId: string): Promise<Fields> =>
  postToIm('blacklistdelete', toPeer(userId), `blacklist/${userId}`)

/** Whether the first one has blocked the second. */
export async function checkPeerBlackList(fromAccount: string, toAccount: string): Promise<boolean> {
  const answer = fieldsOf(await getFromIm('checkblack', { fromAccount, toAccount }))
  return Number(firstOf(answer.isBack, dataOf(answer).isBack, fieldsOf(answer.result).isBack)) === 1
}

/** Finds somebody by their phone number. Rejects with the chat service's `ErrorCode` and `ErrorInfo` when nobody has it. */
export async function getPortrait(phone: string): Promise<Person> {
  const answer = fieldsOf(await getFromIm('portraitget', { id: phone }))
  const [found] = rowsOf(answer.UserProfileItem)
  if (answer.ActionStatus !== 'OK' || !found) throw answer
  if (found.ResultCode || !found.ProfileItem) throw { ErrorCode: found.ResultCode, ErrorInfo: found.ResultInfo }
  const tags = Object.fromEntries(rowsOf(found.ProfileItem).map(({ Tag, Value }) => [Tag, Value]))
  return readPerson({
    userID: found.To_Account,
    nick: tags.Tag_Profile_IM_Nick,
    avatar: tags.Tag_Profile_IM_Image,
    signature: tags.Tag_Profile_IM_SelfSignature,
  })
}

/** A picture with the user's own code, for others to scan; empty without one. */
export async function getOwnQrCode(): Promise<string> {
  const answer = await getFromIm('user/qrcode', { userId: ownImUserId() })
  const { data, result } = fieldsOf(answer)
  const picture = textOf(data, result, answer)
  return !picture || picture.startsWith('data:image') ? picture : `data:image/png;base64,${picture}`
}

/** Somebody as the user may see them. */
export interface FriendCard {
  name: string
  avatar: string
  /** The user's own name for them, as the server keeps it. */
  remark: string
  /** Only of those who show it to the user. */
  contactCard?: ContactCard
  /** Whether they see the user's own card. */
  isMineShared: boolean
  profile: SocialProfile
}

export async function getFriendCardDetail(targetUserId: string): Promise<FriendCard> {
  const data = dataOf(await getFromIm('friend/card/detail', { targetUserId }, { accept: true }))
  const { name, avatar, remark } = readPerson(data)
  const isShown = data.cardSharedToMe === true && isRecord(data.contactCard)
  return {
    name,
    avatar,
    remark,
    contactCard: isShown ? readContactCard(data.contactCard) : undefined,
    isMineShared: data.myCardSharedToFriend === true,
    profile: readSocialProfile(data.socialProfileDetail),
  }
}

/** Shows the user's own business card to a friend, or takes it back. */
export const shareFriendCard = (targetUserId: string, shared: boolean): Promise<Fields> =>
  postToIm('friend/card/share', { targetUserId, shared }, `cardSharing/${targetUserId}`)
