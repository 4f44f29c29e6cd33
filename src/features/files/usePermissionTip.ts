import { nextTick, ref } from 'vue'
import { pause } from '@/platform/pause'
import { storage } from '@/platform/storage'

/** Explains, once per storage key, why the phone is about to ask for the camera or the album. */
export function usePermissionTip() {
  const shown = ref(false)
  return {
    shown,
    /** Keeps the explanation on the screen while the chooser is open. */
    async explainDuring<T>(storageKey: string, choose: () => Promise<T>): Promise<T> {
      if (!storage.get(storageKey)) {
        storage.set(storageKey, 1)
        shown.value = true
        await nextTick()
        await pause(50)
      }
      return choose().finally(() => (shown.value = false))
    },
  }
}
