import { fieldsOf, rowsOf, textOf, type Fields } from '@/core/answer'
import { splitThinkResult } from '@/features/answers/answerText'
import { kindOfAgent } from '@/features/generation/kinds'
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

const PAGES: Record<string, number> = {
  longConversationDeptThinking: 6,
  secretary: 8,
  humanMachine: 2,
  publishing: 3,
  aidialectical: 4,
  deepDebate: 5,
}

function add(talk: Talk, record: Omit<TalkRecord, 'id'>): void {
  talk.contents.push({ id: nextId(), ...record } as TalkRecord)
  talk.time = Date.now()
}

export function noteQuestion(account: Account, memoryId: string, question: string, type: string, replacesLast: boolean): void {
  // The sides of a debate talk with each other; that is no talk of the user's.
  if (type.startsWith('aidebate')) return
  const talks = talksOf(account)
  let talk = talks.find(known => known.memoryId === memoryId)
  if (!talk) {
    talk = {
      id: nextId(),
      memoryId,
      title: question.slice(0, 30),
      selectedType: kindOfAgent(type)?.selectedType ?? PAGES[type] ?? 1,
      time: 0,
      contents: [],
    }
    talks.unshift(talk)
  }
  if (replacesLast) talk.contents.splice(talk.contents.findLastIndex(({ role }) => role === 'USER'))
  add(talk, { role: 'USER', content: question })
}

/** An answer that was stopped is kept as far as it had come. */
export function noteAnswer(account: Account, memoryId: string, answer: string): void {
  const talk = talksOf(account).find(known => known.memoryId === memoryId)
  const { thinkContent, resultContent, searchLinks, exportable } = splitThinkResult(answer)
  if (!talk || !(thinkContent || resultContent)) return
  const isStructured = !!thinkContent || searchLinks.length > 0
  add(talk, {
    role: 'AI',
    content: resultContent,
    exportable,
    ...(isStructured && { type: 1, think: thinkContent, searchResult: JSON.stringify(searchLinks) }),
  })
}

/** An analysis is one record, from its plan to its newest report; without versions nothing is left of it. */
export function keepAnalysis(account: Account, memoryId: string, data: { taskId: string; versions?: unknown[] }): void {
  const talk = talksOf(account).find(known => known.memoryId === memoryId)
  const index = talk?.contents.findIndex(({ taskId }) => taskId === data.taskId) ?? -1
  const record = { taskId: data.taskId, role: 'AI' as const, content: '', type: 22, data: JSON.stringify(data) }
  if (talk && index < 0) add(talk, record)
  else if (data.versions) Object.assign(talk?.contents[index] ?? {}, record)
  else talk?.contents.splice(index, 1)
}

/** Keeps the report of a deep debate that has ended well, and all that was said in it. */
export function noteDeepDebate(account: Account, memoryId: string, taskId: string, report: Fields, frames: object[]): void {
  const talk = talksOf(account).find(known => known.memoryId === memoryId)
  if (!talk) return
  add(talk, { role: 'AI', content: '深度研究完成' })
  const debateTranscripts = JSON.stringify([{ taskId, frames }])
  add(talk, { role: 'AI', content: '', type: 5, data: JSON.stringify(report), debateTranscripts })
}

/** Pushes that the user finds again when the talk is opened later. */
export function notePush(account: Account, memoryId: string, { type, data }: Push): void {
  const talk = talksOf(account).find(known => known.memoryId === memoryId)
  if (!talk) return
  const record = (fields: Fields, role: TalkRecord['role'] = 'AI') => add(talk, { role, content: '', ...fields })
  const last = talk.contents.findLast(({ role }) => role === 'AI')
  const { id } = fieldsOf(data)
  const task = talk.contents.find(({ fileTaskProgressVo }) => id && fieldsOf(fileTaskProgressVo).id === id)
  if (task) Object.assign(task.fileTaskProgressVo as Fields, data)
  else if (type === 16) record({ fileTaskProgressVo: { ...fieldsOf(data) } }, 'CUSTOM')
  else if (type === 19 && last) last.pushImage = JSON.stringify(data)
  else if (type === 50 || type === 51) record({ type: 3, url: Array.isArray(data) ? data.join(',') : textOf(data) })
  else if (type === 7) record({ type: 2, content: '为您找到这些商机', careerRecommendationVos: data })
  else if (type === 47)
    for (const found of rowsOf(data)) record({ type, content: textOf(found.markdown), data: JSON.stringify(found) })
  else if ((type === 13 || type === 14) && !fieldsOf(data).quotaType) record({ type, data: JSON.stringify(data) })
}
