import type { OrgDepartment } from '@/api/personalTeams'

/** Everybody of a department and of those below it; whoever belongs to two of them counts twice. */
export const countMembers = ({ members, children }: OrgDepartment): number =>
  children.reduce((count, child) => count + countMembers(child), members.length)
