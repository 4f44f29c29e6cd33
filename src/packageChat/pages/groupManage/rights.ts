import type { GroupMember } from '@/api/im'

export const ROLE_NAMES = { Owner: '群主', Admin: '管理员', Member: '成员' } as const

/** The owner and those whom they have made administrators run a group. */
export const runsGroup = (me?: GroupMember): boolean => me?.role === 'Owner' || me?.role === 'Admin'

/** What keeps the user from taking somebody out of the group; nothing when they may. */
export function removalProblem(member: GroupMember, me?: GroupMember): string | undefined {
  if (member.id === me?.id) return '不能移除自己'
  if (!runsGroup(me)) return '无权限移除该成员'
  if (member.role === 'Owner') return '不能删除群主'
  return member.role === 'Admin' && me?.role !== 'Owner' ? '只有群主可以删除管理员' : undefined
}

export function groupNameProblem(name: string): string | undefined {
  if (name.length < 2 || name.length > 20) return '群聊名称长度为2-20个字'
  return /^[\u4E00-\u9FA5\w]+$/.test(name) ? undefined : '仅限中文、字母、数字和下划线'
}
