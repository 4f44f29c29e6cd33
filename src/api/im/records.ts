import { fieldsOf, firstOf, numberOf, textOf, type Fields } from '@/core/answer'
import { resolveAssetUrl } from '@/core/assets'

/** Somebody whom the chat service knows, as their own card or the user's address book tells. */
export interface Person {
  /** Their id at the chat service. */
  id: string
  /** Their own name, else their id. */
  name: string
  /** Empty without a picture of their own. */
  avatar: string
  /** The user's own name for them. */
  remark: string
  signature: string
  gender: string
  /** Company and position. */
  company: string
  reputation: number
  strength: number
}

/** Which of these names a field has differs from path to path. */
const PERSON_FIELDS = {
  id: [
    'userID',
    'userId',
    'Member_Account',
    'member_Account',
    'UserID',
    'toAccount',
    'To_Account',
    'account',
    'friendAccountId',
    'accid',
    'identifier',
    'id',
  ],
  name: ['nickName', 'nick', 'Nick', 'name', 'displayName'],
  avatar: ['avatarUrl', 'image', 'avatar', 'FaceUrl', 'faceUrl', 'faceURL'],
  remark: ['remark'],
  signature: ['selfSignature', 'signature'],
  gender: ['gender'],
  company: ['companyPositionSummary', 'company'],
  reputation: ['reputationValue', 'reputation'],
  strength: ['strengthValue', 'power'],
}

const pick = (record: Fields, names: readonly string[]): unknown => firstOf(...names.map(name => record[name]))

/** Servers name a stock picture where somebody has none. */
export const avatarOf = (address: string): string =>
  /default[-_]avatar|default_group_avatar/i.test(address) ? '' : resolveAssetUrl(address)

/** Friends carry most of it in a `profile`. */
export function readPerson(source: unknown): Person {
  const record = fieldsOf(source)
  const profile = fieldsOf(record.profile)
  const read = (field: keyof typeof PERSON_FIELDS) =>
    textOf(pick(profile, PERSON_FIELDS[field]), pick(record, PERSON_FIELDS[field]))
  const id = textOf(pick(record, PERSON_FIELDS.id), pick(profile, PERSON_FIELDS.id))
  return {
    id,
    name: read('name') || id,
    avatar: avatarOf(read('avatar')),
    // Whoever was befriended without one may have their id there.
    remark: read('remark') === id ? '' : read('remark'),
    signature: read('signature'),
    gender: read('gender'),
    company: read('company'),
    reputation: numberOf(read('reputation')),
    strength: numberOf(read('strength')),
  }
}

export interface Group {
  /** The chat service's id; those that it makes up itself begin with "@TGS#". */
  id: string
  name: string
  /** Its own picture, else that of its kind. */
  avatar: string
  /** One of `GROUP_TYPES`, or a word of the server's. */
  kind: string
  memberCount: number
  notice: string
  unread: number
}

const GROUP_FIELDS = {
  id: ['GroupId', 'groupId', 'groupID', 'group_id', 'id'],
  name: ['Name', 'name', 'GroupName', 'groupName'],
  avatar: ['FaceUrl', 'faceUrl', 'faceURL', 'avatar'],
  kind: ['GroupType', 'groupType'],
  memberCount: ['MemberNum', 'memberNum', 'member_count'],
  notice: ['Notification', 'notification', 'Introduction', 'announcement'],
  unread: ['unreadCount', 'unread'],
}

/** What a group is for, with its name and picture. */
export const GROUP_TYPES: Readonly<Record<string, { label: string; avatar: string }>> = Object.freeze({
  Free: { label: '自由群', avatar: '/static/news/free_avatar.png' },
  Task: { label: '任务群', avatar: '/static/news/task_avatar.png' },
  Invite: { label: '拉新群', avatar: '/static/news/invite_avatar.png' },
})
const DEFAULT_GROUP_AVATAR = '/static/news/default_group_avatar.png'

/** Paths of the server leave out what the chat service puts before its own ids. */
export const bareGroupId = (id: string): string => id.replace(/^@TGS#/, '')

const capitalised = (text: string): string => text.slice(0, 1).toUpperCase() + text.slice(1).toLowerCase()

export function readGroup(source: unknown): Group {
  const record = fieldsOf(source)
  const read = (field: keyof typeof GROUP_FIELDS) => textOf(pick(record, GROUP_FIELDS[field]))
  const id = read('id')
  const kind = Object.hasOwn(GROUP_TYPES, capitalised(read('kind'))) ? capitalised(read('kind')) : read('kind')
  return {
    id,
    name: read('name') || id,
    avatar: avatarOf(read('avatar')) || resolveAssetUrl(GROUP_TYPES[kind]?.avatar ?? DEFAULT_GROUP_AVATAR),
    kind,
    memberCount: numberOf(read('memberCount')),
    notice: read('notice'),
    unread: numberOf(read('unread')),
  }
}

export interface GroupMember extends Person {
  role: 'Owner' | 'Admin' | 'Member'
}

/** Members go by the name that they have in the group. */
export function readMember(source: unknown): GroupMember {
  const { NameCard, nameCard, Role, role } = fieldsOf(source)
  const person = readPerson(source)
  const known = capitalised(textOf(Role, role))
  return {
    ...person,
    name: textOf(NameCard, nameCard, person.name),
    role: known === 'Owner' || known === 'Admin' ? known : 'Member',
  }
}
