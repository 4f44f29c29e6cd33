import { TALK_TYPES } from '@/api/conversations'
import { translateText } from '@/i18n'
import { showToast } from '@/platform/feedback'
import type { StoredConversation } from './types'

const MODES: Readonly<Record<number, string>> = { [TALK_TYPES.deepThinking]: '深度思考', [TALK_TYPES.secretary]: '硅基秘书' }

/** What kind of conversation the user is in now. */
export function tellMode({ selectedType = 0 }: Pick<StoredConversation, 'selectedType'>): void {
  const mode = translateText(MODES[selectedType] ?? '默认会话')
  showToast({ text: translateText('已切换到{mode}模式', { mode }), duration: 1500 })
}
