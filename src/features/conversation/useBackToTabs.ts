import { goHomeTab } from '@/core/navigation'
import { onBackPress, openPages, usePage } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { isWritingAt } from './keptDraft'

/** From an AI page the way back leads to the app's tabs. */
export function useBackToTabs(): void {
  const { fromDrawer } = usePage().query
  onBackPress(() => {
    // An advertised item would stand between the user and where they want to go.
    storage.remove('needMarketingRedirect')
    const below = openPages().slice(0, -1)
    // The AI tab stands in no bar: whoever comes from there finds back to what they left written.
    const isFromAi = fromDrawer === '1' || below.at(-1)?.route === 'pages/aiAgentDemo/aiAgentDemo'
    // A notification may have interrupted them while they were writing.
    const isWayBack = isFromAi || below.some(page => page.hasDraft?.() || isWritingAt(page))
    if (below.length && isWayBack) return false
    goHomeTab()
    return true
  })
}
