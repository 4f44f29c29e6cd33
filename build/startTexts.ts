import { join } from 'node:path'
import { runnerImport, type Plugin, type Rolldown } from 'vite'
import { FETCH_AHEAD } from './fetchAhead.ts'
import { convertTexts } from './traditionalTexts.ts'

const PREFIX = 'virtual:start-texts/'
const root = join(import.meta.dirname, '..')

const catalogues: Record<string, () => Promise<Record<string, string>>> = {
  'en-US': async () => (await runnerImport<typeof import('../src/i18n/en')>(join(root, 'src/i18n/en.ts'))).module.texts,
  'zh-TW': async () => convertTexts(),
}

/** The first pages show no title, and `TopBar` shows none before all texts are there. */
const TITLES = join(root, 'src/core/routes.ts')

/** The code of everything that the start imports, and that it comes with. */
async function codeOfStart(context: Rolldown.PluginContext): Promise<string> {
  const ids = new Set([join(root, 'src/main.ts')])
  let code = ''
  // What is found on the way is looked at, too.
  for (const id of ids) {
    const module = await context.load({ id, resolveDependencies: true })
    if (id !== TITLES) code += module.code
    for (const imported of module.importedIds) ids.add(imported)
  }
  return code
}

/**
 * `virtual:start-texts/<locale>` holds the texts that the start names, so that the first page need not wait for those of all
 * pages. The page asks for the user's language beside the start itself; if it guesses wrong, that only takes longer.
 */
export const startTexts = (): Plugin => ({
  name: 'start-texts',
  resolveId: id => (id.startsWith(PREFIX) ? `\0${id}` : undefined),
  async load(id) {
    if (!id.startsWith(`\0${PREFIX}`)) return
    const texts = await catalogues[id.slice(PREFIX.length + 1)]!()
    if (this.environment.mode === 'dev') return `export default ${JSON.stringify(texts)}`
    // What stands between two quotes: a part of a longer text is not named.
    const quoted = new Set((await codeOfStart(this)).split(/["'`]/))
    const named = Object.entries(texts).filter(([text]) => quoted.has(JSON.stringify(text).slice(1, -1)))
    return `export default ${JSON.stringify(Object.fromEntries(named))}`
  },
  transformIndexHtml: {
    order: 'post',
    handler(_html, { bundle = {} }) {
      const fileOf = (locale: string) =>
        Object.values(bundle).find(file => 'facadeModuleId' in file && file.facadeModuleId === `\0${PREFIX}${locale}`)?.fileName
      const [english, traditional] = [fileOf('en-US'), fileOf('zh-TW')]
      if (!english || !traditional) return
      const children = `{
        const language = [localStorage.QZ_LOCALE, ...navigator.languages].find(tag => /^"?(en|zh)/i.test(tag))
        const file = /en/i.test(language) ? '${english}' : /tw|hant/i.test(language) && '${traditional}'
        if (file) ${FETCH_AHEAD}('/' + file)
      }`
      return [{ tag: 'script', children, injectTo: 'head' }]
    },
  },
})
