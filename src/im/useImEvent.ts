import { onScopeDispose, watch } from 'vue'
import type { ImEvents } from './listeners'
import { imService } from './service'

let count = 0

/** Hears of the chat service for as long as the calling component lives: the service forgets its listeners with every sign-out. */
export function useImEvent<Name extends keyof ImEvents>(name: Name, listener: (payload: ImEvents[Name]) => void): void {
  const id = `component_${++count}`
  watch(
    () => imService.isReady,
    isReady => isReady && imService.addEventListener(name, listener, id),
    { immediate: true },
  )
  onScopeDispose(() => imService.removeEventListener(name, id))
}
