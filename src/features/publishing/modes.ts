import { takeHandOffs } from '@/features/conversation/handOff'
import { tellMode } from '@/features/conversation/tellMode'
import type { ConversationPage } from '@/features/conversation/types'
import { offerPublishForms, startPublishWizard } from './wizard'

/** What other pages may have an AI page do, each in a conversation of its own. */
const MODES: Readonly<Record<string, string>> = {
  'deep-thinking-plus': '深度思考',
  'deep-thinking': '人机协同',
  'internet-search': '事业发布',
  'deep-decision': '研究辩论',
}
export const PUBLISHING = 'internet-search'
export const RESEARCH = 'deep-decision'

/** Turns the page to the mode that the user was sent here for, or to their help with publishing. For each show of the page. */
export function takeMode(talk: ConversationPage): void {
  const {
    quorvaneMode: mode,
    navigateToQuorvane,
    publishMode,
  } = takeHandOffs('quorvaneMode', 'navigateToQuorvane', 'publishMode')
  if (mode && mode !== talk.mode) {
    talk.switchMode(mode)
    tellMode(MODES[mode])
  }
  if (!navigateToQuorvane) return
  talk.startAnew()
  if (publishMode !== 'ai') return void offerPublishForms(talk)
  talk.mode = PUBLISHING
  startPublishWizard(talk)
}
