import { join } from 'node:path'
import type { Rolldown } from 'vite'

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
