import { expect, test } from 'vitest'
import {
  activeCompanyMembership,
  activeHnwMembership,
  activePersonalMembership,
  canOpenCompanyLevel,
  canOpenMembershipLevel,
  membershipUpgradeUrl,
  nextMembershipRung,
  type ActiveMembership,
  type MemberRecord,
} from './ladder'

const levelsOf = (record: MemberRecord) =>
  [activePersonalMembership, activeHnwMembership, activeCompanyMembership].map(read => read(record)?.levelSort)

test.each<[MemberRecord, personal?: number, hnw?: number, company?: number]>([
  [{ packageId: '43', memberName: '精英会员' }],
  [{ packageId: '43', memberTime: '2027-01-01' }, 3],
  [{ packageId: '65', memberTime: '2027-01-01' }, undefined, 1],
  [{ packageId: '55', memberTime: '2027-01-01' }, undefined, undefined, 3],
  [{ memberName: '杰出会员（赠送）', memberTime: '2027-01-01' }, undefined, 2],
  [{ memberName: '精英达人', memberTime: '2027-01-01' }, 1],
])('%j is an active membership of level %s, %s or %s', (record, ...levels) =>
  expect(levelsOf(record)).toEqual([0, 1, 2].map(i => levels[i])),
)

const held = (levelSort: number): ActiveMembership => ({ levelSort, memberName: '', memberTime: '', packageId: '' })

test.each([
  ['nothing', {}, 'p1 p2 p3 p4 h1 h2 h3'],
  ['personal 3', { personal: held(3) }, 'p3 p4 h1 h2 h3'],
  ['the circle’s 2', { hnw: held(2) }, 'h2 h3'],
])('whoever holds %s may buy only what is not lower', (_, holds, allowed) => {
  const targets = (['personal', 'hnw'] as const).flatMap(tab => [0, 1, 2, 3, 4].map(level => ({ tab, level })))
  const open = targets.filter(
    ({ tab, level }) => (tab === 'personal' || level < 4) && canOpenMembershipLevel({ tab, level }, holds),
  )
  expect(open.map(({ tab, level }) => tab[0]! + level).join(' ')).toBe(allowed)
})

test('companies climb a ladder of their own', () =>
  expect([0, 1, 2, 3, 4].filter(level => canOpenCompanyLevel(level, held(3)))).toEqual([3, 4]))

const until = { memberTime: '2027-01-01' }
test.each([
  [{ identityType: 'COMPANY', packageId: '56', ...until }, { level: 4 }],
  [{ identityType: 'COMPANY' }, { level: 1 }],
  [
    { packageId: '67', ...until },
    { level: 3, tab: 'hnw' },
  ],
  [
    { packageId: '44', ...until },
    { level: 1, tab: 'hnw' },
  ],
  [
    { packageId: '41', ...until },
    { level: 3, tab: 'personal' },
  ],
  [{ packageId: '41' }, { level: 1, tab: 'personal' }],
] as const)('after %j comes %j', (record, next) => expect(nextMembershipRung(record)).toEqual(next))

test.each([
  [{ packageId: '66' }, 'PERSON', '?level=2&tab=hnw'],
  [{ packageId: '43', memberName: '杰出' }, 'PERSON', '?level=3&tab=personal'],
  [{ memberName: '会员', level: '掌舵会员(个人)' }, 'PERSON', '?level=3&tab=hnw'],
  [{ level: '旗舰版' }, undefined, '?level=2&tab=personal'],
  [{}, 'PERSON', '?tab=personal'],
  [{ memberName: '尊享版' }, 'COMPANY', '?level=3'],
  [{}, 'COMPANY', ''],
])('the page of memberships shows %j of a %s at “%s”', (record, type, query) =>
  expect(membershipUpgradeUrl(record, type)).toBe(`/packageSettings/pages/membershipUpgrade/membershipUpgrade${query}`),
)
