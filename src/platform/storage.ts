/**
 * Small values, kept on the phone as JSON and read at once. Nothing here throws: a value that cannot be read counts as
 * absent, and `set` answers false when the store is full or closed.
 */
export const storage = {
  get<T = unknown>(key: string): T | undefined {
    try {
      const text = localStorage.getItem(key)
      return text === null ? undefined : (JSON.parse(text) as T)
    } catch {
      return undefined
    }
  },

  set(key: string, value: unknown): boolean {
    try {
      localStorage.setItem(key, JSON.stringify(value ?? null))
      return true
    } catch {
      return false
    }
  },

  remove(key: string): void {
    try {
      localStorage.removeItem(key)
    } catch {
      // A closed store holds nothing to remove.
    }
  },

  /** All stored keys, or undefined when the store cannot list them. */
  keys(): string[] | undefined {
    try {
      return Object.keys(localStorage)
    } catch {
      return undefined
    }
  },
}
