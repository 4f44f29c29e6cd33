import { join } from 'node:path'
import type { Plugin, Rolldown } from 'vite'
import { FETCH_AHEAD } from './fetchAhead.ts'

const PAGE = join(import.meta.dirname, '../src/packageQuorvaneai/pages/longConversation/longConversation.vue')

type Graph = Pick<Rolldown.PluginContext, 'getModuleInfo'>

/** The given modules and all that they import. */
function withImports(modules: string[], graph: Graph): Set<string> {
  const parts = new Set(modules)
  // What is found on the way is looked at, too.
  for (const part of parts) for (const imported of graph.getModuleInfo(part)?.importedIds ?? []) parts.add(imported)
  return parts
}

let first: Set<string> | undefined
let soon: Set<string> | undefined

/** What the AI's main page, where signed-in users enter, has to do with a module: needs it to be drawn, fetches it right after, or neither. */
export function needOfMainPage(module: string, graph: Graph): 'first' | 'soon' | 'never' {
  first ??= withImports([PAGE], graph)
  soon ??= withImports(
    [...first].flatMap(part => graph.getModuleInfo(part)?.dynamicallyImportedIds ?? []),
    graph,
  )
  return first.has(module) ? 'first' : soon.has(module) ? 'soon' : 'never'
}

/** Has the page's files fetched beside the start wherever somebody is signed in; below the style sheet, which comes first. */
export const mainPageEarly = (): Plugin => ({
  name: 'main-page-early',
  apply: 'build',
  transformIndexHtml: {
    order: 'post',
    handler(html, { bundle = {} }) {
      const chunks = Object.values(bundle).filter(file => file.type === 'chunk')
      const page = chunks.find(({ moduleIds }) => moduleIds.includes(PAGE))
      if (!page) return
      const needed = chunks.filter(file => file === page || (page.imports.includes(file.fileName) && !file.isEntry))
      const script = `<script>
      if (localStorage.authToken && /^$|longConversation/.test(location.hash))
        for (const file of ${JSON.stringify(needed.map(({ fileName }) => fileName))})
          ${FETCH_AHEAD}('/' + file)
    </script>`
      return html.replace('  </body>', `    ${script}\n  </body>`)
    },
  },
})
