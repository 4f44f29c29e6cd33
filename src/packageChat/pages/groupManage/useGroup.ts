import { computed, watch } from 'vue'
import { bareGroupId, getGroupInfo, type GroupMember } from '@/api/im'
import { ownImUserId } from '@/core/ownIds'
import { useLoad } from '@/core/useLoad'
import { remarkFor } from '@/im/friendNames'
import { ensureOwnImId } from '@/im/login'
import { imService } from '@/im/service'
import { useImEvent } from '@/im/useImEvent'
import { inTime } from '@/platform/pause'

/** The server has told most of it, so that nobody waits long for the rest. */
const PATIENCE_MS = 5000

/** Some servers know members by their ids alone. Friends go by the names that the user has given them. */
async function withProfiles(members: GroupMember[]): Promise<GroupMember[]> {
  const unknown = members.filter(({ id, name, avatar }) => name === id || !avatar).map(({ id }) => id)
  const profiles = new Map(
    ((await inTime(PATIENCE_MS, imService.getUsersProfile(unknown))) ?? []).map(person => [person.id, person]),
  )
  return members.map(member => {
    const { name = '', avatar = '' } = profiles.get(member.id) ?? {}
    const ownName = member.name === member.id ? name || member.id : member.name
    return { ...member, name: remarkFor(member.id) || ownName, avatar: member.avatar || avatar }
  })
}

/** A group with all its members, followed while the page is open, and what the user is in it. */
export function useGroup(groupId: string) {
  const load = useLoad(async () => {
    await ensureOwnImId()
    const { group, members } = await getGroupInfo(groupId)
    // The server may list only the first of them.
    const isWhole = members.length > 0 && members.length >= group.memberCount
    const all = isWhole ? members : ((await inTime(PATIENCE_MS, imService.getGroupMembers(groupId))) ?? members)
    return { group, members: await withProfiles(all) }
  })

  useImEvent('groupUpdated', ({ groupID }) => bareGroupId(groupID) === bareGroupId(groupId) && load.run())
  if (groupId) void load.run()
  // Until then some members may have been missing, or their names.
  watch(
    () => imService.isReady,
    isReady => groupId && isReady && load.run(),
  )

  const me = computed(() => load.data?.members.find(member => member.id === ownImUserId()))
  return { load, me }
}
