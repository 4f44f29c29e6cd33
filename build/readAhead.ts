import type { Plugin } from 'vite'

/** Nearly all that these hold runs before somebody can use the first page. */
const FIRST_FILES = ['index', 'common', 'conversation']

/** Chromium reads all functions of a file with this first line while it still arrives, not each as it is first called. */
const HINT = '//# allFunctionsCalledOnLoad\n'

export const readAhead = (): Plugin => ({
  name: 'read-ahead',
  apply: 'build',
  generateBundle: {
    // Vite, too, writes at the start of a file.
    order: 'post',
    handler(_options, bundle) {
      for (const file of Object.values(bundle))
        if (file.type === 'chunk' && FIRST_FILES.includes(file.name)) file.code = HINT + file.code
    },
  },
})
