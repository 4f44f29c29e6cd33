import { watch } from 'vue'

export const pause = (milliseconds: number): Promise<void> => new Promise(resolve => setTimeout(resolve, milliseconds))

/** The same promise, but rejected when it takes longer. */
export const within = <T>(milliseconds: number, promise: Promise<T>, message = ''): Promise<T> =>
  Promise.race([promise, pause(milliseconds).then(() => Promise.reject(new Error(message)))])

/** What a promise brings in time; undefined when it takes longer, or fails. */
export const inTime = <T>(milliseconds: number, promise: T | Promise<T>): Promise<T | undefined> =>
  Promise.race([promise, pause(milliseconds).then(() => undefined)]).catch(() => undefined)

/** Resolves once something that Vue can follow holds; at once when it does. */
export const until = (holds: () => boolean): Promise<void> =>
  new Promise(resolve => {
    const stop = watch(
      holds,
      isSo => {
        if (!isSo) return
        resolve()
        // On the first look the watcher does not have its handle yet.
        queueMicrotask(() => stop())
      },
      { immediate: true },
    )
  })
