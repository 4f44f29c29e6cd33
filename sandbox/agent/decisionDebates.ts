import { AGENT_SOCKET_TYPES } from '@/realtime/agentVocabulary'
import { perAccount, type Account } from '../world'
import { newestSession, push } from './pushes'
import type { Script } from './scripts'

const SPEECHES = {
  aidebateopposition: [
    '我方不赞成马上推进。窗口期确实只有一年，但方案没有回答三个问题：\n\n1. 样板失败时谁来承担损失？\n2. 团队能否同时管理两个项目？\n3. 价格下降 **15%** 时是否仍然盈利？',
    '对方说明了损失上限，但“3 个月见分晓”过于乐观。设备交付就要 8 周，真正运行的时间只有一个月，数据说明不了问题。',
    '把观察期延长到 6 个月、并且先签意向书，两者并不矛盾。对方补充的分期投入回应了我的担心，你说得对。',
  ],
  aidebate: [
    '我方逐条回答：\n\n- 损失上限是首期投入的 **30%**，由合作园区分担一半\n- 两个样板由同一支运维队伍负责，不增加编制\n- 价格下降 15% 时回本期从 4 年变为 4.6 年，依然成立',
    '我方接受这个提醒，把观察期延长到 **6 个月**。同时先与园区签意向书锁定资源，这样延长观察期也不会错过窗口。',
  ],
}
type DebateType = keyof typeof SPEECHES
export const isDecisionDebate = (type: string): type is DebateType => type in SPEECHES

/**
 * Plans tell how their debate goes: with “固执” in it the opposition never agrees, with “失败” it has no words. With “收费” the
 * defence costs beans, with “耗尽” it needs more quota than there is.
 */
export function speechFor(type: DebateType, turnsBefore: number, plan: string): Script {
  const speeches = plan.includes('固执') ? SPEECHES[type].slice(0, 2) : SPEECHES[type]
  const way = type === 'aidebateopposition' && plan.includes('失败') ? 'error' : undefined
  const bill = plan.includes('收费') && type === 'aidebate' ? { bizType: 1, name: 'AI辩论', price: 300 } : undefined
  const extraTokens = plan.includes('耗尽') && type === 'aidebate' ? 400_000 : undefined
  return { words: /./, answer: speeches[turnsBefore % speeches.length]!, way, bill, extraTokens }
}

/** Where the plan of a debate comes from, by the conversation of its opposition. */
const homesOf = perAccount(() => new Map<string, string>())

/** Once the sides agree, the plan is written anew. */
export function concludeDebate(account: Account, memoryId: string, speech: string, plan: string): void {
  const homes = homesOf(account)
  const home = homes.get(memoryId) ?? newestSession(account, memoryId)
  homes.set(memoryId, home)
  if (!speech.includes('你说得对')) return
  const additions = ['观察期 **6 个月**，达到测算收益的 85% 再扩大', '先签意向书，锁定资源', '损失上限为首期投入的 30%']
  push(account, home, {
    type: AGENT_SOCKET_TYPES.DIALECTICAL_REPORT,
    data: `${plan}\n\n### 辩论后的补充\n\n${additions.map(text => `- ${text}`).join('\n')}`,
  })
}
