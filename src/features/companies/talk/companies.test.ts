import { expect, test } from 'vitest'
import { createConversation } from '@/features/conversation/conversation'
import { rebuildMessagesFromHistory } from '@/features/conversation/stored/storedMessages'
import { TASK_PUSHES } from '@/features/conversation/tasks'
import type { Conversation, Part } from '@/features/conversation/types'
import { COMPANY_PUSHES, COMPANY_RECORDS, findCompany } from './companies'

const ALU = { enterpriseName: '恒屹铝业', enterpriseEsId: 'es-1', creditCode: '91A' }
const COLD = { companyName: '北岸冷链', esId: 'es-2' }
const company = (name: string) => ({ name, esId: '', creditCode: '' })

function push(conversation: Conversation, type: 16 | 17 | 47, data: unknown) {
  COMPANY_PUSHES[type]({ type, data, frame: {}, turn: conversation.lastTurn }, conversation)
  TASK_PUSHES[type]?.({ type, data, frame: {}, turn: conversation.lastTurn }, conversation)
}
const kindsIn = ({ messages }: Conversation) => messages.map(({ parts }) => parts.map(({ kind }) => kind).join())
const orderFor = (conversation: Conversation, name: string): Part<'company'> =>
  Object.assign(findCompany(conversation, company(name))!, { isOrdered: true })

function conversationWithCompanies() {
  const conversation = createConversation('m1')
  conversation.addTurn({ parts: [{ kind: 'text', text: '查铝业' }] })
  push(conversation, 47, [{ ...ALU, markdown: '存续' }, COLD, { creditCode: '91X' }])
  return conversation
}

test('companies with a summary are answers, others stand below the question, and none comes twice', () => {
  const conversation = conversationWithCompanies()
  push(conversation, 47, { ...ALU, markdown: '存续' })
  expect(kindsIn(conversation)).toEqual(['text,company', 'answer,company'])

  const unasked = createConversation()
  push(unasked, 47, COLD)
  expect(unasked.messages).toHaveLength(0)
})

test('a report belongs to the company that it names, else to the one that it was ordered for', () => {
  const conversation = conversationWithCompanies()
  const ordered = orderFor(conversation, '北岸冷链')
  const task = { id: 7, type: '47', status: 0, memoryId: 'm1', name: '征信报告' }
  push(conversation, 16, { ...task, ...ALU })
  expect(findCompany(conversation, company('恒屹铝业'))!.task).toMatchObject({ id: '7', status: 0 })
  expect(ordered).toMatchObject({ isOrdered: true, task: undefined })

  push(conversation, 16, { ...task, id: 8 })
  push(conversation, 17, { ...task, id: 8, status: 1, fileUrl: '/report.pdf' })
  expect(ordered).toMatchObject({ isOrdered: false, task: { id: '8', status: 1, fileUrl: '/report.pdf' } })
  expect(conversation.messages).toHaveLength(2)
  push(conversation, 16, { ...task, id: 9 })
  expect(kindsIn(conversation).at(-1)).toBe('task')

  // The begin is told twice, and news of older reports go on while another one is ordered.
  const again = Object.assign(ordered, { isOrdered: true })
  for (const id of [7, 8, 9]) push(conversation, 17, { ...task, id })
  expect(again).toMatchObject({ isOrdered: true, task: { id: '8' } })
  push(conversation, 17, { ...task, id: 10, status: 1 })
  expect(again).toMatchObject({ isOrdered: false, task: { id: '10', status: 1 } })
})

test('the history shows a company with its report', () => {
  const records = [
    { role: 'AI', type: 47, id: 'r1', content: '存续', data: JSON.stringify(ALU) },
    { role: 'CUSTOM', fileTaskProgressVo: { id: 7, type: '47', status: 1, ...ALU } },
    { role: 'CUSTOM', fileTaskProgressVo: { id: 8, type: '3', status: 1, name: '说明书' } },
  ]
  expect(rebuildMessagesFromHistory(records, COMPANY_RECORDS).map(({ parts }) => parts)).toMatchObject([
    [{ resultContent: '存续' }, { company: { esId: 'es-1' }, task: { id: '7' } }],
    [{ kind: 'task', task: { id: '8' } }],
  ])
})
