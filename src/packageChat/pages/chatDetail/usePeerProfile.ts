import { onScopeDispose, reactive, watch } from 'vue'
import { getGroupInfo } from '@/api/im'
import { appEvents } from '@/core/events'
import { imService } from '@/im/service'
import type { Peer } from './contact'

/** Names and pictures that whoever opened the chat did not know, and what a group has announced. */
export function usePeerProfile(peer: Peer) {
  const profile = reactive({ name: peer.name === peer.userID ? '' : peer.name, avatar: peer.avatar, notice: '' })
  /** Of members whose messages bring no picture. */
  const members = reactive(new Map<string, string>())

  async function load() {
    if (peer.isGroup) {
      const { group } = await getGroupInfo(peer.userID)
      Object.assign(profile, { name: profile.name || group.name, avatar: profile.avatar || group.avatar, notice: group.notice })
    } else if (!profile.name || !profile.avatar) {
      const [person] = await imService.searchUser(peer.userID)
      if (person) Object.assign(profile, { name: profile.name || person.name, avatar: profile.avatar || person.avatar })
    }
  }
  watch(
    () => imService.isReady,
    isReady => isReady && load().catch(() => undefined),
    { immediate: true },
  )
  onScopeDispose(
    appEvents.on('group-notification-updated', ({ groupID, notification }) => {
      if (peer.isGroup && groupID === peer.userID) profile.notice = notification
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
