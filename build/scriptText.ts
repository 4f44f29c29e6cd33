import { existsSync } from 'node:fs'
import { build, type Plugin, type Rolldown } from 'vite'
import { pdfLimits } from './pdfLimits.ts'
import { BUILD_TARGET } from './webViews.ts'

/** `import code from './x.ts?script'` gives the module, with everything that it uses, as the text of one module. */
export const scriptText = (): Plugin => ({
  name: 'script-text',
  load: {
    filter: { id: /\?script$/ },
    async handler(id) {
      const { output } = (await build({
        configFile: false,
        logLevel: 'warn',
        worker: { plugins: () => [pdfLimits()] },
        build: {
          write: false,
          target: BUILD_TARGET,
          modulePreload: false,
          rolldownOptions: { input: id.replace('?script', ''), preserveEntrySignatures: 'strict' },
        },
      })) as Rolldown.RolldownOutput
      const [{ code, moduleIds }] = output
      for (const file of moduleIds) if (existsSync(file)) this.addWatchFile(file)
      return { code: `export default ${JSON.stringify(code)}`, map: { mappings: '' } }
    },
  },
})
