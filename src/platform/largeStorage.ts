/** Large values (transcripts, files, drafts with pictures), beside the small ones of `storage`. */
const STORE = 'values'

let database: Promise<IDBDatabase> | undefined

function open(): Promise<IDBDatabase> {
  database ??= new Promise((resolve, reject) => {
    const request = indexedDB.open('large-values', 1)
    request.onupgradeneeded = () => request.result.createObjectStore(STORE)
    request.onsuccess = () => resolve(request.result)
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

export const largeStorage = {
  get: <T = unknown>(key: string): Promise<T | undefined> => run('readonly', store => store.get(key)).catch(() => undefined),
  /** False when there is no room or no store. */
  set: (key: string, value: unknown): Promise<boolean> =>
    run('readwrite', store => store.put(value, key)).then(
      () => true,
      () => false,
    ),
  remove: (key: string): Promise<void> => run('readwrite', store => store.delete(key)).catch(() => undefined),
  clear: (): Promise<void> => run('readwrite', store => store.clear()).catch(() => undefined),
}
