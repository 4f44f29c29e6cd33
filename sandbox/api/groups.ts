/*
 * Answers the group routes of the chat, working directly on the shared group records. Every route
 * except list and create starts with groupFor, which finds the group for the caller and checks the
 * role the route asks for. Missing rights or targets are thrown there as ChatError, while refusals
 * particular to a route are returned as ordinary answers. Changes are made in place on the group
 * and its member map and then announced, so the change has to come before the notice.
 */
import {
  ChatError,
  findMember,
  groups,
  groupsOf,
  memberOf,
  requireGroup,
  requireMember,
  tell,
  type Group,
  type Member,
} from '../chat/members'
import { chatPaths } from '../chat/paths'
import { leaveGroup, membersOf } from '../chat/operations'
import { announceTalks, deliver, groupProfile, talkOf } from '../chat/talks'
import { ok, refuse, type Call, type Family } from '../server'

type Role = 'Owner' | 'Admin' | 'Member'

/** The group that the request names, where the signed-in person has one of these roles. */
function groupFor(c: Call, ...roles: Role[]): Group {
  const member = memberOf(c.var.account)
  const id = c.req.query('groupId') ?? ''
  // The paths leave out what the chat service puts before its own ids.
  const group = requireGroup(groups.has(id) ? id : `@TGS#${id}`, member)
  // With no roles given, this check is skipped and any member may go on. The assertion relies on
  // requireGroup letting only members through.
  if (roles.length && !roles.includes(group.members.get(member)!.role)) throw new ChatError(403, '您没有权限执行该操作')
  return group
}

/**
 * Empty parts are dropped, so "a,,b" names two people and a missing parameter names nobody.
 */
const listed = (c: Call, name = 'memberIds'): Member[] => (c.req.query(name) ?? '').split(',').filter(Boolean).map(requireMember)

/**
 * Returns the live entry from the member map, not a copy; callers change a role or name card by
 * assigning to it.
 */
function target(c: Call, group: Group): { role: Role; nameCard: string } {
  const found = group.members.get(requireMember(c.req.query('userId')))
  if (!found) throw new ChatError(404, '对方不在群里')
  return found
}

/**
 * Reads the member map at the time of the call, so call it after the change. Its return value is
 * the answer for the route to send.
 */
function membersChanged({ id, members }: Group) {
  tell(members.keys(), 'GROUP_MEMBER_LIST_UPDATED', { groupID: id })
  return ok()
}

/**
 * Somebody already in the group keeps their role and name card, so naming a member again does no
 * harm. The result of talkOf is dropped; it is called for its effect, before the person's talks
 * are announced.
 */
function join(group: Group, people: Member[]): void {
  for (const person of people) {
    if (!group.members.has(person)) group.members.set(person, { role: 'Member', nameCard: '' })
    talkOf(person, `GROUP${group.id}`)
    announceTalks(person)
  }
}

const infoOf = (group: Group) => ({
  GroupId: group.id,
  Name: group.name,
  FaceUrl: groupProfile(group.id).avatar,
  Notification: group.notice,
  MemberNum: group.members.size,
})

const signedIn = chatPaths()
  .get('/client/im/group/list', c => {
    const member = memberOf(c.var.account)
    // The list is given only for oneself. An unknown userId finds no member and is refused in the
    // same way.
    if (findMember(c.req.query('userId')) !== member) return c.json(refuse('无权查看'))
    const rows = groupsOf(member).map(group => {
      // Message times are in seconds and go out in milliseconds; a group without messages gets 0.
      const { unread, messages } = talkOf(member, `GROUP${group.id}`)
      return { ...infoOf(group), GroupType: group.kind, unreadCount: unread, lastTime: (messages.at(-1)?.time ?? 0) * 1000 }
    })
    return c.json(ok(rows))
  })
  .get('/client/im/group/info', c => {
    const group = groupFor(c)
    const MemberList = membersOf(group).map(({ userID, nameCard, nick, avatar, role }) => ({
      Member_Account: userID,
      NameCard: nameCard,
      Nick: nick,
      FaceUrl: avatar,
      Role: role,
    }))
    return c.json(ok({ GroupType: group.kind, GroupInfo: [{ ...infoOf(group), MemberList }] }))
  })
  .get('/client/im/group/info/update', c => {
    const group = groupFor(c, 'Owner', 'Admin')
    const { nickname, faceUrl, notification } = c.req.query()
    // An empty or missing parameter leaves its field as it was; this holds for the picture and the
    // notice below too.
    group.name = nickname || group.name
    group.avatar = faceUrl || group.avatar
    group.notice = notification || group.notice
    tell(group.members.keys(), 'GROUP_PROFILE_UPDATED', { groupID: group.id })
    return c.json(ok())
  })
  .get('/client/im/group/create', c => {
    const owner = memberOf(c.var.account)
    const { groupId, groupName, ownerId } = c.req.query()
    if (findMember(ownerId) !== owner) return c.json(refuse('只能以自己的身份建群'))
    if (!groupId || groups.has(groupId)) return c.json(refuse('群ID已被使用'))
    // The owner is taken out first, so that a list naming nobody else counts as empty and is
    // refused below.
    const people = listed(c).filter(person => person !== owner)
    if (!people.length) return c.json(refuse('请至少选择一个好友'))
    const group: Group = { id: groupId, name: groupName || '群聊', avatar: '', kind: 'Free', notice: '', members: new Map() }
    groups.set(groupId, group)
    // Has to come before join, which would otherwise enter the owner as an ordinary 'Member'.
    group.members.set(owner, { role: 'Owner', nameCard: '' })
    join(group, [owner, ...people])
    const text = `${owner.account.name}创建了群聊`
    // Sent after join, when everybody is already in the member map.
    deliver(owner, { to: groupId, conversationType: 'GROUP', type: 'TIMTextElem', payload: { text } })
    return c.json(ok({ groupId }))
  })
  .get('/client/im/group/member/add', c => {
    const group = groupFor(c)
    if (group.kind !== 'Free') return c.json(refuse('该群不支持添加成员'))
    join(group, listed(c))
    membersChanged(group)
    return c.json({ ...ok(), code: 0 })
  })
  .get('/client/im/group/member/delete', c => {
    const group = groupFor(c, 'Owner', 'Admin')
    const isOwner = group.members.get(memberOf(c.var.account))!.role === 'Owner'
    const people = listed(c)
    // The owner can't be removed by anybody, an admin only by the owner. Somebody outside the
    // group has no role and so isn't protected.
    const isProtected = (person: Member) => {
      const role = group.members.get(person)?.role
      return role === 'Owner' || (role === 'Admin' && !isOwner)
    }
    // The whole list is checked before anybody is removed, so a refusal leaves the group
    // untouched.
    if (people.some(isProtected)) return c.json(refuse('无权限移除该成员'))
    for (const person of people) leaveGroup(group, person)
    return c.json(ok())
  })
  .get('/client/im/group/admin', c => {
    const group = groupFor(c, 'Owner')
    target(c, group).role = 'Admin'
    return c.json(membersChanged(group))
  })
  .get('/client/im/group/admin/delete', c => {
    const group = groupFor(c, 'Owner')
    target(c, group).role = 'Member'
    return c.json(membersChanged(group))
  })
  .get('/client/im/group/owner/transfer', c => {
    const group = groupFor(c, 'Owner')
    // Looked up before any role changes: if the person isn't in the group, target throws and the
    // owner stays owner.
    const successor = target(c, group)
    // Demoting comes before promoting. An owner who names themselves ends as 'Owner' again; the
    // other way round the group would be left without one.
    group.members.get(memberOf(c.var.account))!.role = 'Member'
    successor.role = 'Owner'
    return c.json(membersChanged(group))
  })
  .get('/client/im/group/nickname/update', c => {
    const group = groupFor(c)
    // Name cards are personal here: not even the owner may change somebody else's.
    if (findMember(c.req.query('userId')) !== memberOf(c.var.account)) return c.json(refuse('只能修改自己的群昵称'))
    target(c, group).nameCard = c.req.query('name') ?? ''
    return c.json(membersChanged(group))
  })

export default { signedIn } satisfies Family
