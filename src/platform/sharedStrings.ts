/** Plain texts that pages hand to each other, up to a few megabytes; they end with the app at the latest. */
export const sharedStrings = {
  get: (key: string): string => sessionStorage.getItem(key) ?? '',
  /** Throws when there is no room. */
  set: (key: string, text: string): void => sessionStorage.setItem(key, text),
  remove: (key: string): void => sessionStorage.removeItem(key),
}
