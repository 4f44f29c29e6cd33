/** What has found no room on the phone, as JSON. It is kept until the app is closed. */
const homeless = new Map<string, string>()

function write(key: string, text: string): boolean {
  try {
    localStorage.setItem(key, text)
    return true
  } catch {
    return false
  }
}

/** How the keys of values begin that can be fetched again. */
const copies: string[] = []

function dropCopies(): void {
  for (const key of storage.keys()) if (copies.some(copy => key.startsWith(copy))) storage.remove(key)
}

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
    const isKept = write(key, text) || (dropCopies(), write(key, text))
    if (isKept) homeless.delete(key)
    else homeless.set(key, text)
    return isKept
  },

  /** The values whose keys begin like this can be fetched again: they go when another needs their room. */
  mayDrop: (copy: string): unknown => copies.push(copy),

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
