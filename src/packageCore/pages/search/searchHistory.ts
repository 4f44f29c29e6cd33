import { ref } from 'vue'
import { storage } from '@/platform/storage'

const STORAGE_KEY = 'searchHistory'
const LONGEST = 10

/** What the user has looked for, the newest first. */
export function useSearchHistory() {
  const stored = storage.get(STORAGE_KEY)
  const keywords = ref<string[]>(Array.isArray(stored) ? stored.filter(word => typeof word === 'string') : [])

  function save(words: string[]) {
    keywords.value = words.slice(0, LONGEST)
    if (words.length) storage.set(STORAGE_KEY, keywords.value)
    else storage.remove(STORAGE_KEY)
  }
  const without = (keyword: string) => keywords.value.filter(word => word !== keyword)

  return {
    keywords,
    /** One that is there already keeps its place. */
    add: (keyword: string) => void (keywords.value.includes(keyword) || save([keyword, ...keywords.value])),
    moveToFront: (keyword: string) => void (keywords.value.includes(keyword) && save([keyword, ...without(keyword)])),
    remove: (keyword: string) => save(without(keyword)),
    clear: () => save([]),
  }
}
