export const pause = (milliseconds: number): Promise<void> => new Promise(resolve => setTimeout(resolve, milliseconds))

/** The same promise, but rejected when it takes longer. */
export const within = <T>(milliseconds: number, promise: Promise<T>, message = ''): Promise<T> =>
  Promise.race([promise, pause(milliseconds).then(() => Promise.reject(new Error(message)))])

/** For a race with something that takes a moment, where a button waits for it. */
export const tooLate = (milliseconds: number, message = ''): Promise<never> =>
  pause(milliseconds).then(() => Promise.reject(new Error(message)))
