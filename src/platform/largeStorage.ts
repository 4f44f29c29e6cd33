/** Large values, such as transcripts and files, kept on the phone beside the small ones of `storage`. */
const STORE = 'values'

let database: Promise<IDBDatabase> | undefined

function open(): Promise<IDBDatabase> {
  database ??= new Promise((resolve, reject) => {
    const request = indexedDB.open('large-values', 1)
    request.onupgradeneeded = () => request.result.createObjectStore(STORE)
    request.onsuccess = () => {
      // Phones close it in the background.
      request.result.onclose = () => (database = undefined)
      resolve(request.result)
    }
    request.onerror = () => reject(request.error)
  })
  database.catch(() => (database = undefined))
  return database
}

async function run<T>(mode: IDBTransactionMode, action: (store: IDBObjectStore) => IDBRequest<T>): Promise<T> {
  const transaction = (await open()).transaction(STORE, mode)
  return new Promise((resolve, reject) => {
    const request = action(transaction.objectStore(STORE))
    transaction.oncomplete = () => resolve(request.result)
    transaction.onabort = transaction.onerror = () => reject(transaction.error)
  })
}

/** Nothing here rejects: what cannot be read counts as absent, and what finds no room is not kept. */
export const largeStorage = {
  get: <T = unknown>(key: string): Promise<T | undefined> => run('readonly', store => store.get(key)).catch(() => undefined),
  /** False when it is not kept. */
  set: (key: string, value: unknown): Promise<boolean> =>
    run('readwrite', store => store.put(value, key)).then(
      () => true,
      () => false,
    ),
  remove: (key: string): Promise<void> => run('readwrite', store => store.delete(key)).catch(() => undefined),
  /** Removes all that `isGone`, in one step: what is stored from now on stays. */
  async removeAll(isGone: (key: string) => boolean): Promise<void> {
    await run('readwrite', store => {
      const keys = store.getAllKeys()
      keys.onsuccess = () => keys.result.forEach(key => isGone(String(key)) && store.delete(key))
      return keys
    }).catch(() => undefined)
  },
}
