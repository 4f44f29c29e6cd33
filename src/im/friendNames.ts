import { shallowRef } from 'vue'
import { getFriendList, setFriendRemark, type Person } from '@/api/im'
import { onSessionEnd } from '@/core/sessionLife'

/** What the user calls their friends, by id. The server alone is sure to know it. */
const remarks = shallowRef<ReadonlyMap<string, string>>(new Map())
onSessionEnd(() => (remarks.value = new Map()))

/** Empty for whoever has no name from the user. What is drawn follows it. */
export const remarkFor = (userId: string): string => remarks.value.get(userId) ?? ''

export async function listFriends(): Promise<Person[]> {
  const before = remarks.value
  const friends = await getFriendList()
  // A name that was given meanwhile is newer.
  if (remarks.value === before) remarks.value = new Map(friends.map(({ id, remark }) => [id, remark]))
  return friends
}

/** An empty `remark` takes the name away. */
export async function callFriend(userId: string, remark: string): Promise<void> {
  await setFriendRemark(userId, remark)
  remarks.value = new Map(remarks.value).set(userId, remark)
}
