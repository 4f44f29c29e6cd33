import { effectScope } from 'vue'
import { afterEach, expect, test, vi } from 'vitest'
import { appEvents } from '@/core/events'
import { storage } from '@/platform/storage'
import { useTeamRoles, workTeamOf } from './useTeamRoles'

vi.mock('@/platform/feedback')
const person = (id: string) => ({ id, name: `P${id}`, avatar: '' })

let scope = effectScope()
afterEach(() => scope.stop())
function open(options?: Parameters<typeof useTeamRoles>[0]) {
  scope = effectScope()
  const roles = scope.run(() => useTeamRoles(options))!
  roles.take({ roleNames: ['设计', '交付'] })
  const choose = (role: string, ...ids: string[]) => appEvents.emit('membersSelected', { role, ids, members: ids.map(person) })
  const held = () => Object.fromEntries(roles.list.map(({ name, members }) => [name, members.map(({ id }) => id).join()]))
  return { roles, choose, held }
}

test('roles keep their people when they are named again, and their name when the new one is taken', () => {
  const { roles, choose, held } = open()
  choose('设计', '1', '2')
  choose('交付', '2')
  choose('设计', '2', '3')
  choose('别的', '9')
  expect(held()).toEqual({ 设计: '2,3', 交付: '2' })
  // 2 and 3 could not be offered this time.
  appEvents.emit('membersSelected', { role: '设计', ids: ['2', '3', '1'], members: [person('1')] })
  expect(held()).toEqual({ 设计: '2,3,1', 交付: '2' })
  choose('设计', '2', '3')
  expect([roles.rename(roles.list[0]!, '交付'), roles.rename(roles.list[0]!, ''), roles.add('设计')]).toEqual([
    false,
    false,
    false,
  ])
  expect(roles.rename(roles.list[0]!, '外观')).toBe(true)
  roles.take({ roleNames: ['验收'] })
  expect(held()).toEqual({ 验收: '', 外观: '2,3' })
  roles.take({ roleNames: ['外观'] })
  expect(held()).toEqual({ 外观: '2,3' })
})

test('the user leads the team, whichever of their ids they were chosen by; others are sent once', () => {
  storage.set('clientInfo', { clientAccountId: 7, clientInfo: { id: 50_007 } })
  const { roles, choose } = open()
  choose('设计', '7', '2')
  choose('交付', '2', '50007', '3')
  expect(workTeamOf(roles.places, ',')).toEqual({
    teamLeaderRoleName: '设计,交付',
    teamMembers: [
      { userId: '2', roleName: '设计，交付' },
      { userId: '3', roleName: '交付' },
    ],
  })
})
