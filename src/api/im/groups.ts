import { dataOf, fieldsOf, firstOf, isRecord, rowsOf, textOf, type Fields } from '@/core/answer'
import { ownImUserId } from '@/core/ownIds'
import { changed, getFromIm, type ImOptions } from './requests'
import { bareGroupId, readGroup, readMember, type Group, type GroupMember } from './records'

/** Everything about groups travels in the address, changes too. */
const askOf = (groupId: string, path: string, query?: object, options?: ImOptions): Promise<unknown> =>
  getFromIm(`group/${path}`, { groupId: bareGroupId(groupId), ...query }, options)
const change = (
  path: string,
  { groupId, ...query }: { groupId: string; [name: string]: unknown },
  options?: ImOptions,
): Promise<Fields> => changed(askOf(groupId, path, query, options))

export async function getUserGroupList(): Promise<Group[]> {
  return rowsOf(await getFromIm('group/list', { userId: ownImUserId() }, { accept: { zero: true, absent: true } })).map(readGroup)
}

/** `members` is empty where the server leaves them to the chat service. */
export async function getGroupInfo(groupId: string): Promise<{ group: Group; members: GroupMember[] }> {
  const answer = fieldsOf(await askOf(groupId, 'info'))
  const data = dataOf(answer)
  const info = firstOf(data.GroupInfo, answer.GroupInfo)
  const record = Array.isArray(info) ? info[0] : (info ?? answer)
  if (!isRecord(record)) throw { message: '后端返回的群信息格式不正确' }
  const members = firstOf(record.MemberList, record.memberList, answer.MemberList, data.MemberList)
  const group = readGroup({ GroupId: groupId, ...record, GroupType: firstOf(data.GroupType, answer.GroupType, record.GroupType) })
  return { group, members: rowsOf(members).map(readMember) }
}

/** Sends only what changes. */
export function updateGroupInfo(groupId: string, info: { faceUrl?: string; nickname?: string; notification?: string }) {
  const changes = Object.fromEntries(Object.entries(info).filter(([, value]) => value))
  const name = async () => ({ nickname: (await getGroupInfo(groupId)).group.name })
  const sets = `group/${groupId}/${Object.keys(changes).join()}`
  return change('info/update', { groupId, ...changes }, { sets, stored: info.nickname ? name : undefined })
}

/** Resolves with the id of the new group. */
export async function createGroup(group: { groupId: string; groupName: string; memberIds: string[] }): Promise<string> {
  const answer = await change('create', { ...group, ownerId: ownImUserId(), memberIds: group.memberIds.join(',') })
  const { groupId, groupID, id } = dataOf(answer)
  return textOf(groupId, groupID, id, group.groupId)
}

export const addGroupMember = (groupId: string, memberIds: string[]): Promise<Fields> =>
  change('member/add', { groupId, memberIds: memberIds.join(',') })
export const deleteGroupMember = (groupId: string, memberIds: string[]): Promise<Fields> =>
  change('member/delete', { groupId, memberIds: memberIds.join(',') })

export const setGroupAdmin = (groupId: string, userId: string): Promise<Fields> =>
  change('admin', { groupId, userId }, { sets: `group/${groupId}/admin/${userId}` })
export const deleteGroupAdmin = (groupId: string, userId: string): Promise<Fields> =>
  change('admin/delete', { groupId, userId }, { sets: `group/${groupId}/admin/${userId}` })
export const transferGroupOwner = (groupId: string, userId: string): Promise<Fields> =>
  change('owner/transfer', { groupId, userId })

/** Nothing calls these two yet. */
export const muteGroupMessage = (groupId: string, userId: string, mute: boolean): Promise<Fields> =>
  change('member/mute', { groupId, userId, mute })
export const updateGroupNickname = (groupId: string, userId: string, name: string): Promise<Fields> =>
  change('nickname/update', { groupId, userId, name })
