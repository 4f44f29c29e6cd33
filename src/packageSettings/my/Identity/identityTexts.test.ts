import { expect, test } from 'vitest'
import { useIdentityChoice } from '@/features/identity/useIdentityChoice'
import { EDIT_IDENTITY_ROLES } from './editIdentityRoles'
import { proofPrompts } from './proofPrompts'

test.each([
  ['行政级别·处级', '公务员、事业单位人员', '行政级别·处级'],
  ['企业高管', '企业法人、股东、实控人、高管、员工', '企业高管'],
  ['董事长', '其他', '董事长'],
  // Not enough to go by: the user chooses a title.
  ['学生、自由职业者', '学生、自由职业者', undefined],
])('an identity called %s begins under %s', (name, roleName, expected) => {
  const { start, openRole, choice } = useIdentityChoice()
  start(EDIT_IDENTITY_ROLES, name)
  expect(openRole.value?.nodeName).toBe(roleName)
  expect(choice.value?.name).toBe(expected)
})

test.each([
  ['董事长', '企业法人、股东、实控人、高管、员工', '所在企业', '董事长任命书'],
  ['处级', '公务员、事业单位人员', '所在单位', '单位开具的在职证明'],
  ['副高级', '公务员、事业单位人员', '所在单位', '职称证书'],
  ['学生', '学生、自由职业者', '学校', '学生证'],
  ['策展人', '其他', '所属机构', '身份说明'],
  ['constructor', '', '机构', '公司提供的有效证明'],
])('%s is asked for what they have', (title, role, organization, proof) => {
  expect(proofPrompts(title, role)).toEqual({
    organization: expect.stringContaining(organization),
    proof: expect.stringContaining(proof),
  })
})
