import type { Plugin } from 'vite'

/**
 * In the page: fetches a module that will be needed soon. WebKit never asks again for one whose link has failed, so that a file which the
 * line drops once would be missing until the app is started anew.
 */
export const FETCH_AHEAD = `(file => navigator.vendor.startsWith('Apple')
        ? import(file).catch(() => {})
        : document.head.append(Object.assign(document.createElement('link'), { rel: 'modulepreload', href: file })))`

const HELPER = /vite\/preload-helper/
const BEFORE_LINK = 'const link = document.createElement("link");'

/** For the same reason what later pages consist of is imported there, not linked: all files at once, beside their style sheets. */
export const fetchAhead = (): Plugin => ({
  name: 'fetch-ahead',
  apply: 'build',
  transform: {
    filter: { id: HELPER },
    handler(code) {
      if (!code.includes(BEFORE_LINK)) this.error('The helper of Vite has changed')
      return code.replace(
        BEFORE_LINK,
        `if (!isCss && navigator.vendor.startsWith('Apple')) return void import(/* @vite-ignore */ dep.href).catch(() => {}); ${BEFORE_LINK}`,
      )
    },
  },
})
