import { onScopeDispose, reactive, watch } from 'vue'
import { bareGroupId, getGroupInfo } from '@/api/im'
import { appEvents } from '@/core/events'
import { imService } from '@/im/service'
import { useImEvent } from '@/im/useImEvent'
import { onPageShow } from '@/platform/pages'
import type { Peer } from './contact'

/** What whoever opened the chat did not know of the other side, and how a group goes on changing. */
export function usePeerProfile(peer: Peer) {
  const profile = reactive({ name: peer.name === peer.userID ? '' : peer.name, avatar: peer.avatar, notice: '' })
  /** The pictures of members whose messages bring none. */
  const members = reactive(new Map<string, string>())

  async function load() {
    if (peer.isGroup) {
      const { name, avatar, notice } = (await getGroupInfo(peer.userID)).group
      Object.assign(profile, { name, avatar, notice })
    } else if (!profile.name || !profile.avatar) {
      const [person] = await imService.searchUser(peer.userID)
      if (person) Object.assign(profile, { name: profile.name || person.name, avatar: profile.avatar || person.avatar })
    }
  }
  let isUnknown = false
  const refresh = () =>
    load().then(
      () => (isUnknown = false),
      () => (isUnknown = true),
    )
  onPageShow(() => isUnknown && refresh())
  watch(
    () => imService.isReady,
    isReady => isReady && refresh(),
    { immediate: true },
  )
  const isThisGroup = ({ groupID }: { groupID: string }) => peer.isGroup && bareGroupId(groupID) === bareGroupId(peer.userID)
  useImEvent('groupUpdated', group => isThisGroup(group) && refresh())
  onScopeDispose(
    appEvents.on('group-notification-updated', group => {
      if (isThisGroup(group)) profile.notice = group.notification
    }),
  )

  return {
    profile,
    avatarOf({ id, avatar }: { id: string; avatar: string }): string {
      if (avatar || !peer.isGroup) return avatar || profile.avatar
      if (!members.has(id)) {
        members.set(id, '')
        imService.searchUser(id).then(
          ([person]) => person?.avatar && members.set(id, person.avatar),
          () => undefined,
        )
      }
      return members.get(id)!
    },
  }
}
