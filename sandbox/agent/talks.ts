import { RECORD_TYPES, TALK_TYPES } from '@/api/conversations'
import { fieldsOf, rowsOf, textOf, type Fields } from '@/core/answer'
import { splitThinkResult } from '@/features/answers/answerText'
import { kindOfAgent } from '@/features/generation/kinds'
import { AGENT_SOCKET_TYPES } from '@/realtime/agentVocabulary'
import { demoAccount, perAccount, type Account } from '../world'
import type { Push } from './pushes'
import { storedTalks } from './storedTalks'

/** One message as the log keeps it. */
interface TalkRecord extends Fields {
  id: string
  role: 'USER' | 'AI' | 'CUSTOM'
  content: string
}

export interface Talk {
  id: string
  memoryId: string
  title: string
  /** Which AI page it belongs to. */
  selectedType: number
  time: number
  contents: TalkRecord[]
}

let lastId = 300_000
const nextId = () => String(++lastId)

/** What an account has talked about with the AI, newest first. */
export const talksOf = perAccount((account): Talk[] =>
  account === demoAccount
    ? storedTalks(account.name).map(talk => ({
        ...talk,
        id: nextId(),
        contents: talk.contents.map(record => ({ ...record, id: nextId() })),
      }))
    : [],
)

const talkOf = (account: Account, memoryId: string): Talk | undefined => talksOf(account).find(talk => talk.memoryId === memoryId)

const PAGES: Record<string, number> = {
  longConversationDeptThinking: TALK_TYPES.deepThinking,
  secretary: TALK_TYPES.secretary,
  humanMachine: TALK_TYPES.planning,
  publishing: TALK_TYPES.publishing,
  aidialectical: TALK_TYPES.research,
  deepDebate: TALK_TYPES.decision,
}

function add(talk: Talk, record: Omit<TalkRecord, 'id'>): void {
  talk.contents.push({ id: nextId(), ...record } as TalkRecord)
  talk.time = Date.now()
}

export function noteQuestion(account: Account, memoryId: string, question: string, type: string, replacesLast = false): void {
  // The sides of a debate talk with each other; that is no talk of the user's.
  if (type.startsWith('aidebate')) return
  let talk = talkOf(account, memoryId)
  if (!talk) {
    talk = {
      id: nextId(),
      memoryId,
      title: question.slice(0, 30),
      selectedType: kindOfAgent(type)?.selectedType ?? PAGES[type] ?? TALK_TYPES.usual,
      time: 0,
      contents: [],
    }
    talksOf(account).unshift(talk)
  }
  if (replacesLast) talk.contents.splice(talk.contents.findLastIndex(({ role }) => role === 'USER'))
  add(talk, { role: 'USER', content: question })
}

/** An answer that was stopped is kept as far as it had come. */
export function noteAnswer(account: Account, memoryId: string, answer: string): void {
  const talk = talkOf(account, memoryId)
  const { thinkContent, resultContent, searchLinks, exportable } = splitThinkResult(answer)
  if (!talk || !(thinkContent || resultContent)) return
  const isStructured = !!thinkContent || searchLinks.length > 0
  add(talk, {
    role: 'AI',
    content: resultContent,
    exportable,
    ...(isStructured && { type: RECORD_TYPES.answer, think: thinkContent, searchResult: JSON.stringify(searchLinks) }),
  })
}

/** An analysis is one record, from its plan to its newest report; without versions nothing is left of it. */
export function keepAnalysis(account: Account, memoryId: string, data: { taskId: string; versions?: unknown[] }): void {
  const talk = talkOf(account, memoryId)
  if (!talk) return
  const place = talk.contents.findIndex(({ taskId }) => taskId === data.taskId)
  const record = {
    taskId: data.taskId,
    role: 'AI' as const,
    content: '',
    type: RECORD_TYPES.analysisVersions,
    data: JSON.stringify(data),
  }
  if (place < 0) add(talk, record)
  else if (data.versions) Object.assign(talk.contents[place]!, record)
  else talk.contents.splice(place, 1)
}

/** Keeps the report of a deep debate that has ended well, and all that was said in it. */
export function noteDeepDebate(account: Account, memoryId: string, taskId: string, report: Fields, frames: object[]): void {
  const talk = talkOf(account, memoryId)
  if (!talk) return
  add(talk, { role: 'AI', content: '深度研究完成' })
  const debateTranscripts = JSON.stringify([{ taskId, frames }])
  add(talk, { role: 'AI', content: '', type: RECORD_TYPES.researchReport, data: JSON.stringify(report), debateTranscripts })
}

/** Pushes that the user finds again when the talk is opened later. */
export function notePush(account: Account, memoryId: string, { type, data }: Push): void {
  const talk = talkOf(account, memoryId)
  if (!talk) return
  const note = (fields: Fields, role: TalkRecord['role'] = 'AI') => add(talk, { role, content: '', ...fields })
  const { id, quotaType } = fieldsOf(data)
  const task = talk.contents.find(({ fileTaskProgressVo }) => id && fieldsOf(fileTaskProgressVo).id === id)
  if (task) return void Object.assign(task.fileTaskProgressVo as Fields, data)
  // Both belong to the answer before them.
  const answer = talk.contents.findLast(({ role }) => role === 'AI')
  switch (type) {
    case AGENT_SOCKET_TYPES.EXECUTION_RECORD:
      return note({ fileTaskProgressVo: { ...fieldsOf(data) } }, 'CUSTOM')
    case AGENT_SOCKET_TYPES.PUSH_CONVERSATION_IMAGE:
      return void Object.assign(answer ?? {}, { pushImage: JSON.stringify(data) })
    case AGENT_SOCKET_TYPES.AI_GENERATE_IMAGE:
    case AGENT_SOCKET_TYPES.AI_GENERATE_VIDEO:
      return note({ type: RECORD_TYPES.media, url: Array.isArray(data) ? data.join(',') : textOf(data) })
    case AGENT_SOCKET_TYPES.CAREER_RECOMMEND:
      return void Object.assign(answer ?? {}, { type: RECORD_TYPES.items, careerRecommendationVos: data })
    case AGENT_SOCKET_TYPES.COMPANY_SEARCH_RECOMMEND:
      return rowsOf(data).forEach(found => note({ type, content: textOf(found.markdown), data: JSON.stringify(found) }))
    case AGENT_SOCKET_TYPES.BEAN_ORDER:
    case AGENT_SOCKET_TYPES.TOKEN_QUOTA_EXHAUSTED:
      // What it says of the quota is over when the talk is opened again.
      if (!quotaType) note({ type, data: JSON.stringify(data) })
  }
}
