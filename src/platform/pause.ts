export const pause = (milliseconds: number): Promise<void> => new Promise(resolve => setTimeout(resolve, milliseconds))

/** The same promise, but rejected when it takes longer. */
export const within = <T>(milliseconds: number, promise: Promise<T>, message = ''): Promise<T> =>
  Promise.race([promise, pause(milliseconds).then(() => Promise.reject(new Error(message)))])
