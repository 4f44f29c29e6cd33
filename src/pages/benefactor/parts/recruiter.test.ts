import { expect, test } from 'vitest'
import type { AccountIdentity } from '@/api/identity'
import { whyNotRecruiter } from './recruiter'

test.each([
  ['PERSON', '', '', '请选择已认证的企业身份'],
  ['COMPANY', '', '', undefined],
  ['COMPANY', '已认证', '浙江 · 杭州', undefined],
  ['COMPANY', '', '认证失败', '该企业身份仍在审核中'],
  ['COMPANY', '审核不通过', '', '该企业身份仍在审核中'],
  ['COMPANY', 'REJECTED', '', '该企业身份仍在审核中'],
])('a %s with the status "%s" and the line "%s" recruits unless refused: %s', (identityType, verifyStatus, subTitle, why) => {
  expect(whyNotRecruiter({ identityType, verifyStatus, subTitle } as AccountIdentity)).toBe(why)
})
