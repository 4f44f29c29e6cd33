import { TALK_TYPES } from '@/api/conversations'
import { translateText } from '@/i18n'
import { showToast } from '@/platform/feedback'
import type { StoredConversation } from './types'

/** What kind of conversation the user is in now. */
export function tellMode(name = '默认会话'): void {
  showToast({ text: translateText('已切换到{mode}模式', { mode: translateText(name) }), duration: 1500 })
}

const MODES: Readonly<Record<number, string>> = { [TALK_TYPES.deepThinking]: '深度思考', [TALK_TYPES.secretary]: '硅基秘书' }

export const tellModeOf = ({ selectedType = 0 }: StoredConversation): void => tellMode(MODES[selectedType])
