type Listener<T> = (payload: T) => void

/** An event channel. Listeners run at once, inside the emitting step; one that throws does not stop the others. */
export interface Bus<Events> {
  on<K extends keyof Events>(name: K, listener: Listener<Events[K]>): () => void
  emit<K extends keyof Events>(name: K, ...payload: Events[K] extends void ? [] : [Events[K]]): void
}

export function createBus<Events>(): Bus<Events> {
  const listeners = new Map<keyof Events, Set<Listener<never>>>()
  return {
    on(name, listener) {
      const own = listeners.get(name) ?? new Set()
      listeners.set(name, own.add(listener))
      return () => void own.delete(listener)
    },
    emit(name, ...[payload]) {
      for (const listener of listeners.get(name) ?? []) {
        try {
          listener(payload as never)
        } catch (error) {
          reportError(error)
        }
      }
    },
  }
}
