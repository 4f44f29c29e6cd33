export const pause = (milliseconds: number): Promise<void> => new Promise(resolve => setTimeout(resolve, milliseconds))

/** For a race with something that takes a moment, where a button waits for it. */
export const tooLate = (milliseconds: number, message = ''): Promise<never> =>
  pause(milliseconds).then(() => Promise.reject(new Error(message)))
