import type { Plugin } from 'vite'

/** Style sheets hold back whatever stands below them: here the app, which needs them, but not the start picture. */
export const splashFirst = (): Plugin => ({
  name: 'splash-first',
  apply: 'build',
  transformIndexHtml: {
    order: 'post',
    handler(html) {
      const sheets = html.match(/ *<link rel="stylesheet"[^>]*>\n/g) ?? []
      return sheets.reduce((page, sheet) => page.replace(sheet, ''), html).replace('  </body>', `${sheets.join('')}  </body>`)
    },
  },
})
