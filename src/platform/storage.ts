/** What has found no room on the phone, as JSON. It is kept until the app is closed. */
const homeless = new Map<string, string>()

/**
 * Small values, kept on the phone as JSON and read at once. Nothing here throws: a value that cannot be read counts as
 * absent, and `set` answers false when the store is full or closed and the value ends with the app.
 */
export const storage = {
  get<T = unknown>(key: string): T | undefined {
    try {
      const text = homeless.get(key) ?? localStorage.getItem(key)
      return text === null ? undefined : (JSON.parse(text) as T)
    } catch {
      return undefined
    }
  },

  set(key: string, value: unknown): boolean {
    const text = JSON.stringify(value ?? null)
    try {
      localStorage.setItem(key, text)
      homeless.delete(key)
      return true
    } catch {
      homeless.set(key, text)
      return false
    }
  },

  remove(key: string): void {
    homeless.delete(key)
    try {
      localStorage.removeItem(key)
    } catch {
      // A closed store holds nothing to remove.
    }
  },

  /** Tells when another window of the app has changed the value. */
  onForeignChange(key: string, listener: () => void): void {
    window.addEventListener('storage', event => event.key === key && listener())
  },

  keys(): string[] {
    try {
      return [...new Set([...Object.keys(localStorage), ...homeless.keys()])]
    } catch {
      return [...homeless.keys()]
    }
  },
}
