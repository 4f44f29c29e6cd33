import { AGENT_SOCKET_TYPES } from '@/realtime/agentVocabulary'
import { pause } from '@/platform/pause'
import { sendPush } from '../api/push'
import type { Account } from '../world'
import { push } from './pushes'
import { talksOf, type Talk } from './talks'

/** The secretary speaks first, to users who have talked with it. */
export function say(account: Account, words: string): Talk | undefined {
  const talk = talksOf(account).find(({ selectedType }) => selectedType === 8)
  if (!talk) return undefined
  talk.time = Date.now()
  talk.contents.push({ id: `proactive-${talk.time}`, role: 'AI', content: words, messageSource: 'proactive' })
  return talk
}

const REMINDER = /提醒我(.+)/
const LATER_MS = 4000

/** Asked to remind the user, it does so a little later: where they see its talk, else by a notification. */
export async function remind(account: Account, question: string): Promise<void> {
  const what = REMINDER.exec(question)?.[1]
  if (!what) return
  await pause(LATER_MS)
  const words = `到时间了：${what}`
  const talk = say(account, words)
  if (!talk || push(account, talk.memoryId, { type: AGENT_SOCKET_TYPES.ANALYSIS_PLAN, data: { messageid: talk.id } })) return
  const target = { targetPage: 'packageQuorvaneai/pages/simpleConversation/simpleConversation', messageid: talk.id }
  sendPush(account, { title: '主动式AI', text: words, extraMap: JSON.stringify(target) })
}
