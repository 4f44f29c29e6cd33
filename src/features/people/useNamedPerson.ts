import { reactive, watch } from 'vue'
import type { Person } from '@/api/im'
import { imService } from '@/im/service'

/** Somebody by their id, and as the way to the page names them. Where a link has led to it, the chat service does. */
export function useNamedPerson(id: string, { name = '', avatar = '' }: Partial<Person>) {
  const person = reactive({ id, name: name || id, avatar })
  watch(
    () => !!id && !name && imService.isReady,
    async mayAsk => {
      const [found] = mayAsk ? await imService.searchUser(id).catch(() => []) : []
      if (found) Object.assign(person, { name: found.name, avatar: found.avatar })
    },
    { immediate: true },
  )
  return person
}
