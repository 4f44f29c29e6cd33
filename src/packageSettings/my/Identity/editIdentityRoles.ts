import type { IdentityDictNode } from '@/api/identity'

const node = (nodeName: string, children: IdentityDictNode[] = []): IdentityDictNode => ({
  id: nodeName,
  nodeName,
  isGroup: children.length > 0,
  children,
})
const titles = (...names: string[]) => names.map(name => node(name))

/** What an identity can be called when it is corrected. */
export const EDIT_IDENTITY_ROLES: readonly IdentityDictNode[] = [
  node('企业法人、股东、实控人、高管、员工', titles('老板', '企业家', '股东', '实控人', '企业高管')),
  node('公务员、事业单位人员', [
    node('行政级别', titles('部级', '司局级', '处级', '科级')),
    node('学术职称', titles('正高级', '副高级', '中级', '初级')),
  ]),
  node('学生、自由职业者', titles('学生', '自由职业者')),
  node('其他'),
]
