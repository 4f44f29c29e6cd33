/*
 * Carries out what a signed-in person asks of the chat service, looked up by operation name in one
 * table. Each entry gets the acting member, the question and sometimes the phone it came from; it
 * returns the data for the answer, or nothing. Refusals are thrown as `ChatError`, for the caller
 * to turn into an answer. The entries change the shared members, groups and requests directly, and
 * several then notify phones through `tell` or `announceTalks`.
 */
import type { ImMessage, SdkOperations } from '@/im/sdk'
import { withAddresses } from '../world'
import { answerRequest, askFriendship, unfriend } from './friends'
import { ChatError, groups, requests, requireGroup, requireMember, tell, type Group, type Member, type Phone } from './members'
import {
  announceTalks,
  conversationFor,
  conversationsOf,
  groupProfile,
  history,
  profileOf,
  revoke,
  send,
  type Draft,
} from './talks'

const ROLES = ['Owner', 'Admin', 'Member']

/**
 * The sort is stable, so people of the same role stay in the order in which they joined the map.
 */
export const membersOf = ({ members }: Group) =>
  [...members]
    .toSorted(([, a], [, b]) => ROLES.indexOf(a.role) - ROLES.indexOf(b.role))
    .map(([{ id, account }, { role, nameCard }]) => ({
      userID: id,
      nick: account.name,
      avatar: withAddresses(account.avatar),
      nameCard,
      role,
    }))

/**
 * The member is taken out first, so the closing event goes to those who remain. The talk's key has
 * to be built as `GROUP` plus the group id, or the conversation would stay in the member's list.
 */
export function leaveGroup(group: Group, member: Member): void {
  group.members.delete(member)
  member.talks.delete(`GROUP${group.id}`)
  announceTalks(member)
  tell(group.members.keys(), 'GROUP_MEMBER_LIST_UPDATED', { groupID: group.id })
}

function requireTalk(member: Member, conversationID: string) {
  const talk = member.talks.get(conversationID)
  if (!talk) throw new ChatError(25001, '没有找到相应的会话')
  return talk
}

/**
 * A missing list counts as empty. One unknown id throws while the list is being resolved, before
 * the caller has acted on anybody.
 */
const everyone = (ids: unknown[] = []): Member[] => ids.map(requireMember)

/** Any of the fields that the operations ask for. */
interface Question {
  conversationID: string
  nextReqMessageID?: string
  count?: number
  offset?: number
  userIDList: string[]
  userID: string
  to?: string
  wording?: string
  remark: string
  action: string
  groupID: string
  name?: string
  nick?: string
  avatar?: string
  selfSignature?: string
  gender?: string
}

/** What the chat service does for a signed-in person, by the names of its SDK. */
export const operations: Record<
  keyof SdkOperations | 'sendMessage',
  (member: Member, question: never, phone?: Phone) => unknown
> = {
  sendMessage: (member, draft: Draft, phone) => ({ message: send(member, draft, phone) }),
  revokeMessage: (member, message: ImMessage) => revoke(member, message),
  deleteMessage(member, messages: ImMessage[]) {
    for (const { ID, conversationID } of messages) {
      const talk = requireTalk(member, conversationID)
      // Filtering replaces the array in this member's own talk; the talks of the other people
      // aren't touched.
      talk.messages = talk.messages.filter(message => message.ID !== ID)
    }
  },
  getConversationList: member => ({ conversationList: conversationsOf(member) }),
  getConversation(member, conversationID: string) {
    requireTalk(member, conversationID)
    return { conversation: conversationFor(member, conversationID) }
  },
  deleteConversation(member, conversationID: string) {
    // Two refusals are possible here: 25001 if the talk doesn't exist, 2500 if it exists but is
    // empty.
    if (!requireTalk(member, conversationID).messages.length) throw new ChatError(2500, '会话中没有消息')
    member.talks.delete(conversationID)
    announceTalks(member)
  },
  getMessageList: (member, { conversationID, nextReqMessageID, count }: Question) =>
    history(member, conversationID, nextReqMessageID, count),
  setMessageRead(member, { conversationID }: Question) {
    // Uses a plain lookup instead of `requireTalk`: reading a talk that is missing or has nothing
    // unread is no error, and it causes no announcement.
    const talk = member.talks.get(conversationID)
    if (!talk?.unread) return
    talk.unread = 0
    announceTalks(member)
  },
  getTotalUnreadMessageCount: member => [...member.talks.values()].reduce((sum, { unread }) => sum + unread, 0),

  getUserStatus: (_, { userIDList }: Question) => ({
    successUserList: everyone(userIDList).map(({ id, phones }) => ({ userID: id, statusType: phones.size ? 1 : 2 })),
  }),
  getUserProfile: (_, { userIDList }: Question) => everyone(userIDList).map(({ id }) => profileOf(id)),
  getMyProfile: ({ id }) => profileOf(id),
  // An empty nick or avatar is ignored, but an empty signature or gender is stored, because `??`
  // falls back just on null and undefined. So a motto can be cleared and a name can't.
  updateMyProfile(member, { nick, avatar, selfSignature, gender }: Question) {
    if (nick) member.account.name = nick
    if (avatar) member.account.avatar = avatar
    member.motto = selfSignature ?? member.motto
    member.gender = gender ?? member.gender
    return profileOf(member.id)
  },

  addFriend: (member, { userID, to, wording }: Question) => askFriendship(member, requireMember(userID ?? to), wording),
  getFriendList: member => [...member.friends].map(([{ id }, { remark }]) => ({ userID: id, remark, profile: profileOf(id) })),
  updateFriend(member, { userID, remark }: Question) {
    // An unknown id is refused, while a known person who is no friend is passed over without an
    // error.
    const friend = member.friends.get(requireMember(userID))
    if (friend) friend.remark = remark
  },
  deleteFriend(member, { userIDList }: Question) {
    for (const peer of everyone(userIDList)) unfriend(member, peer)
  },
  // Requests keep milliseconds and the answer carries whole seconds: 1700000000999 becomes
  // 1700000000.
  getFriendApplicationList: member => ({
    friendApplicationList: requests
      .filter(({ to, status }) => to === member && status === 'Pending')
      .map(({ from, greeting, time }) => ({ ...profileOf(from.id), wording: greeting, time: Math.floor(time / 1000) })),
  }),
  handleFriendApplication(member, { userID, action }: Question) {
    // Searches from the end, so the latest pending request from that person is the one answered.
    const request = requests.findLast(
      ({ from, to, status }) => to === member && from === requireMember(userID) && status === 'Pending',
    )
    if (!request) throw new ChatError(30614, '好友申请不存在')
    answerRequest(request, action === 'SNS_APPLICATION_DECLINE' ? 'Rejected' : 'Accepted')
  },

  addToBlackList(member, { userIDList }: Question) {
    for (const peer of everyone(userIDList)) member.blocked.add(peer)
  },
  removeFromBlackList(member, { userIDList }: Question) {
    for (const peer of everyone(userIDList)) member.blocked.delete(peer)
  },
  getBlackList: member => [...member.blocked].map(({ id }) => profileOf(id)),

  getGroupProfile: (_, { groupID }: Question) => ({ group: groupProfile(groupID) }),
  // Paging happens after sorting by role: offset 100 with count 100 gives places 101 to 200, and
  // an offset past the end gives an empty list.
  getGroupMemberList: (member, { groupID, count = 100, offset = 0 }: Question) => ({
    memberList: membersOf(requireGroup(groupID, member)).slice(offset, offset + count),
  }),
  updateGroupProfile(member, { groupID, name, avatar }: Question) {
    const group = requireGroup(groupID, member)
    // The `!` holds because `requireGroup` has already refused anybody who isn't in the group.
    if (group.members.get(member)!.role === 'Member') throw new ChatError(10007, '仅群主或管理员可修改')
    group.name = name || group.name
    group.avatar = avatar || group.avatar
    tell(group.members.keys(), 'GROUP_PROFILE_UPDATED', { groupID: group.id })
  },
  quitGroup(member, groupID: string) {
    const group = requireGroup(groupID, member)
    if (group.members.get(member)!.role === 'Owner') throw new ChatError(10009, '群主不能退出群组')
    leaveGroup(group, member)
  },
  dismissGroup(member, groupID: string) {
    const group = requireGroup(groupID, member)
    if (group.members.get(member)!.role !== 'Owner') throw new ChatError(10007, '仅群主可解散群组')
    // The group leaves the register first, so a lookup by id fails from here on. `leaveGroup` then
    // deletes from the very map being walked, which a Map allows; with three members, the
    // successive events go to two, one and no people.
    groups.delete(group.id)
    for (const one of group.members.keys()) leaveGroup(group, one)
  },
}
