import { translateText } from '@/i18n'
import { showToast } from '@/platform/feedback'
import type { StoredConversation } from './stored/openStoredConversation'

/** How the history marks conversations that think deeply, and the secretary's. */
export const DEEP_THINKING = 6
export const SECRETARY = 8

const MODES: Readonly<Record<number, string>> = { [DEEP_THINKING]: '深度思考', [SECRETARY]: '硅基秘书' }

/** What kind of conversation the user is in now. */
export function tellMode({ selectedType = 0 }: Pick<StoredConversation, 'selectedType'>): void {
  const mode = translateText(MODES[selectedType] ?? '默认会话')
  showToast({ text: translateText('已切换到{mode}模式', { mode }), duration: 1500 })
}
