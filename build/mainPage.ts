import { join } from 'node:path'
import type { Rolldown } from 'vite'

const PAGE = join(import.meta.dirname, '../src/packageQuorvaneai/pages/longConversation/longConversation.vue')

let parts: Set<string> | undefined

/** Whether the AI's main page, where signed-in users enter, is made of this module. */
export function isOfMainPage(module: string, graph: Pick<Rolldown.PluginContext, 'getModuleInfo'>): boolean {
  if (!parts) {
    parts = new Set([PAGE])
    // What is found on the way is looked at, too.
    for (const part of parts) for (const imported of graph.getModuleInfo(part)?.importedIds ?? []) parts.add(imported)
  }
  return parts.has(module)
}
