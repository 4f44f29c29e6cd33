import { goHomeTab } from '@/core/navigation'
import { onBackPress, openPages } from '@/platform/pages'

/** From an AI page the way back leads to the app's tabs. */
export function useBackToTabs(): void {
  // The AI tab stands in no bar: whoever comes from there finds back to what they left written.
  onBackPress(() => openPages().at(-2)?.route !== 'pages/aiAgentDemo/aiAgentDemo' && goHomeTab())
}
